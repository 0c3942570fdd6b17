import operator from '../../../../operator.json';

/** Where the app can be had and who stands behind it; what is empty in operator.json is left out. */
export const { stores, apk: apkUrl, maker, company, trust } = operator;

export const hasAndroidApp = !!(stores.bazaar || stores.myket || apkUrl);
