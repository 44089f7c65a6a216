/** Languages whose labels need more room than there is beside a field. */
export const wideLabelLocales = ["ab", "ca", "de", "el", "it", "ja", "ja-Hira", "ko", "hu", "ru", "vi"];
