import { contactPage } from '#contract/rules/pages/contact';
import { landingPage } from '#contract/rules/pages/landing';
import { legalPages } from '#contract/rules/pages/legal';
import type { PageText } from '#contract/rules/pages/page-text';
import { parentsPage } from '#contract/rules/pages/parents';
import { schoolsPage } from '#contract/rules/pages/schools';
import type { LinkPreview } from '../core/start-page';

const publicPages: PageText[] = [
  landingPage,
  schoolsPage,
  parentsPage,
  contactPage,
  ...Object.values(legalPages),
];

/**
 * Links that students send each other. They lead to somebody, and name nobody: whoever sees them may be anyone. All of
 * a kind have one preview, without their address: else anybody could have pages made and compressed without end.
 */
const personal: { under: RegExp; preview: LinkPreview }[] = [
  {
    under: /^\/(u|users)\/[^/]+$/,
    preview: {
      title: 'پروفایل | کتاوو',
      description:
        'یک کتاوویی پروفایلش را با تو در میان گذاشته است. ببین چطور درس می‌خواند و با او همراه شو.',
      picture: '/links/profile.png',
    },
  },
  {
    under: /^\/i\/[^/]+$/,
    preview: {
      title: 'به کتاوو دعوت شده‌ای',
      description: 'دوستت دعوتت کرده تا با هم درس بخوانید. رایگان ثبت‌نام کن و از همین امروز شروع کن.',
      picture: '/links/invitation.png',
    },
  },
  {
    under: /^\/(r|rooms)\/[^/]+$/,
    preview: {
      title: 'دعوت به اتاق مطالعه | کتاوو',
      description: 'یک صندلی در این اتاق برای تو خالی است. بیا و همراه دوستانت درس بخوان.',
      picture: '/links/room.png',
    },
  },
];

/** Returns what the link to a page of the client shows, by the page's path. */
export function linkPreviews(webUrl: string): (path: string) => LinkPreview {
  const picture = '/links/app.png';
  const known = new Map<string, LinkPreview>(
    publicPages.map(({ path, title, description }) => [
      path,
      { title, description, picture, address: webUrl + path },
    ]),
  );
  const other = { title: 'کتاوو', description: landingPage.description, picture };
  return asked => {
    const path = asked.replace(/(?<=.)\/$/, ''); // some write a slash at the end
    return personal.find(({ under }) => under.test(path))?.preview ?? known.get(path) ?? other;
  };
}
