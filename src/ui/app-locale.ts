/**
 * How numbers, money and distances are written, whatever language the texts are in. What Angular creates can have it
 * injected as LOCALE_ID.
 */
export const appLocale = 'en-US';
