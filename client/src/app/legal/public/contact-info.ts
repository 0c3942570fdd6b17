import { environment } from '#app/core/environment';
import { address, email, mobile, phone, postalCode } from '../../../../operator.json';

/** The public site's origin, without a slash at the end. */
export const siteUrl = environment.webUrl;
export const siteHost = new URL(siteUrl).host;

/** How whoever runs this system can be reached; the values stand in operator.json. */
export const contactInfo = { email, phone, mobile, postalCode, address, siteUrl };
