import { apk as apkUrl, company, maker, stores, trust } from '../../../../operator.json';

/** Where the app can be had and who stands behind it; what is empty in operator.json is left out. */
export { apkUrl, company, maker, stores, trust };

export const hasAndroidApp = !!(stores.bazaar || stores.myket || apkUrl);
