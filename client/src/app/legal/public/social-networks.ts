/*
 * Builds the list of networks to show from the addresses in operator.json.
 */
import { social, socialHandle } from '../../../../operator.json';

export interface SocialLink {
  /**
   * Bound to the entries in operator.json, so a network missing there doesn't compile.
   */
  key: keyof typeof social;
  name: string;
  url: string;
  color: string;
  logo: string;
}

/** One account name on all networks. */
export { socialHandle };

/**
 * Networks with an empty address are dropped; the others keep this order.
 */
export const socialLinks: SocialLink[] = [
  link('telegram', 'تلگرام', '#00B0F2'),
  link('instagram', 'اینستاگرام', '#DD2A7B'),
  link('bale', 'بله', '#3FB79F'),
  link('rubika', 'روبیکا', '#794387'),
  link('eitaa', 'ایتا', '#F15A24'),
].filter(({ url }) => url);

function link(key: SocialLink['key'], name: string, color: string): SocialLink {
  // The key also names the picture: "bale" needs /social/bale.svg.
  return { key, name, url: social[key], color, logo: `/social/${key}.svg` };
}
