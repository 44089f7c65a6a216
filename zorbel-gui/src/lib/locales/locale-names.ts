/** The languages that the editor offers, in the order of the language menu, each named in itself. */
export const supportedLocales: Record<string, { name: string }> = {
  ab: { name: "Аҧсшәа" },
  af: { name: "Afrikaans" },
  ar: { name: "العربية" },
  am: { name: "አማርኛ" },
  an: { name: "Aragonés" },
  ast: { name: "Asturianu" },
  az: { name: "Azeri" },
  id: { name: "Bahasa Indonesia" },
  bn: { name: "বাংলা" },
  be: { name: "Беларуская" },
  bg: { name: "Български" },
  ca: { name: "Català" },
  cs: { name: "Česky" },
  cy: { name: "Cymraeg" },
  da: { name: "Dansk" },
  de: { name: "Deutsch" },
  et: { name: "Eesti" },
  el: { name: "Ελληνικά" },
  en: { name: "English" },
  es: { name: "Español (España)" },
  "es-419": { name: "Español Latinoamericano" },
  eo: { name: "Esperanto" },
  eu: { name: "Euskara" },
  fa: { name: "فارسی" },
  fil: { name: "Filipino" },
  fr: { name: "Français" },
  fy: { name: "Frysk" },
  ga: { name: "Gaeilge" },
  gd: { name: "Gàidhlig" },
  gl: { name: "Galego" },
  ko: { name: "한국어" },
  ha: { name: "Hausa" },
  hy: { name: "Հայերեն" },
  he: { name: "עִבְרִית" },
  hi: { name: "हिंदी" },
  hr: { name: "Hrvatski" },
  xh: { name: "isiXhosa" },
  zu: { name: "isiZulu" },
  is: { name: "Íslenska" },
  it: { name: "Italiano" },
  ka: { name: "ქართული ენა" },
  kk: { name: "қазақша" },
  qu: { name: "Kichwa" },
  sw: { name: "Kiswahili" },
  ht: { name: "Kreyòl ayisyen" },
  ku: { name: "Kurdî" },
  ckb: { name: "کوردیی ناوەندی" },
  lv: { name: "Latviešu" },
  lt: { name: "Lietuvių" },
  hu: { name: "Magyar" },
  mi: { name: "Māori" },
  mn: { name: "Монгол хэл" },
  nl: { name: "Nederlands" },
  ja: { name: "日本語" },
  "ja-Hira": { name: "にほんご" },
  nb: { name: "Norsk Bokmål" },
  nn: { name: "Norsk Nynorsk" },
  oc: { name: "Occitan" },
  or: { name: "ଓଡ଼ିଆ" },
  uz: { name: "Oʻzbekcha" },
  th: { name: "ไทย" },
  km: { name: "ភាសាខ្មែរ" },
  pl: { name: "Polski" },
  pt: { name: "Português" },
  "pt-br": { name: "Português Brasileiro" },
  rap: { name: "Rapa Nui" },
  ro: { name: "Română" },
  ru: { name: "Русский" },
  nso: { name: "Sepedi" },
  tn: { name: "Setswana" },
  sk: { name: "Slovenčina" },
  sl: { name: "Slovenščina" },
  sr: { name: "Српски" },
  fi: { name: "Suomi" },
  sv: { name: "Svenska" },
  vi: { name: "Tiếng Việt" },
  tr: { name: "Türkçe" },
  uk: { name: "Українська" },
  "zh-cn": { name: "简体中文" },
  "zh-tw": { name: "繁體中文" },
};

/**
 * The entries are spelt exactly like keys of supportedLocales, because isRtlLocale compares whole
 * strings. A right-to-left language added to the menu has to be added here as well, or it is
 * treated as left-to-right.
 */
export const rtlLocales = ["ar", "ckb", "fa", "he"];
/**
 * Neither case nor region is adjusted: "ar" gives true, but "AR" and "ar-EG" give false, as does
 * an unknown code. Pass a key of supportedLocales, not the raw language of the system.
 */
export const isRtlLocale = (locale: string): boolean => rtlLocales.includes(locale);

/** Languages whose numbers and plurals follow those of another one. */
export const customLocaleData: readonly { locale: string; parentLocale: string }[] = [
  { locale: "ab", parentLocale: "ru" },
  { locale: "an", parentLocale: "es" },
  { locale: "ht", parentLocale: "fr" },
  { locale: "oc", parentLocale: "fr" },
  { locale: "rap", parentLocale: "es" },
  { locale: "zh-cn", parentLocale: "zh" },
  { locale: "zh-tw", parentLocale: "zh" },
];

/**
 * Gives the parent named in customLocaleData, or the locale itself when it has no entry: "ab"
 * becomes "ru", "zh-tw" becomes "zh", and "de" stays "de". It takes a single step, so a parent
 * that had an entry of its own would not be followed further. Without the replacement, Intl would
 * quietly use the default language of the environment for a locale it lacks, and the plural forms
 * would depend on the user's machine. pluralRules uses the result directly, while formattingLocale
 * tries the locale's own data first.
 */
const withRules = (locale: string) =>
  customLocaleData.find((custom) => custom.locale === locale)?.parentLocale ?? locale;

/** Browsers know the plurals of every language. */
export const pluralRules = (locale: string): Intl.PluralRules => new Intl.PluralRules(withRules(locale));

/** The language in whose way numbers and dates are written: English where the browser knows none. */
export const formattingLocale = (locale: string): string =>
  // Its own first: "3 minutes ago" has other characters in Taiwan than in China.
  [locale, withRules(locale)].find((wanted) => Intl.NumberFormat.supportedLocalesOf(wanted).length > 0) ?? "en";
