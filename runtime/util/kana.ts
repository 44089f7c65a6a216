// Longer words stand before those that they hold.
const readings: readonly (readonly [RegExp, string])[] = [
  [/一昨日/g, "おととい"],
  [/昨日/g, "きのう"],
  [/今日/g, "きょう"],
  [/日本/g, "にほん"],
  [/中国/g, "ちゅうごく"],
  [/台湾/g, "たいわん"],
  [/韓国/g, "かんこく"],
  [/英/g, "えい"],
  [/語/g, "ご"],
  [/時間/g, "じかん"],
  [/以内/g, " いない"],
  [/(?<=[013468] ?)(分|ふん)/g, "ぷん"],
  [/分/g, "ふん"],
  [/秒/g, "びょう"],
  [/日/g, "にち"],
  [/今/g, "いま"],
  [/前/g, " まえ"],
];

/** What browsers write in Japanese, such as "3 分前", for children who don't read kanji yet; all else comes back unchanged. */
export const inKana = (locale: string, text: string): string =>
  locale === "ja-Hira" ? readings.reduce((read, [kanji, kana]) => read.replace(kanji, kana), text) : text;
