import { classNames } from "#widgets/class-names.ts";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { decodeDataURL } from "./data-url.ts";
import styles from "./displays.module.css";
import { shortenFileName } from "./file-names.ts";

const LONGEST_URL = 100;
/** Characters. The web engine takes seconds to lay out more. */
const LONGEST_CODE = 500_000;

const shorten = (text: string, length: number) => (text.length > length ? `${text.slice(0, length)}...` : text);

export function URLDisplay({ url }: { url: string }) {
  return (
    <p className={styles.url} dir="ltr">
      {shorten(url, LONGEST_URL)}
    </p>
  );
}

/** What stands in a data: address. */
export function DataURLCode({ url }: { url: string }) {
  return (
    <textarea
      autoComplete="off"
      className={classNames(textStyles.field, textStyles.code, styles.code)}
      dir="ltr"
      readOnly
      spellCheck={false}
      value={shorten(decodeDataURL(url), LONGEST_CODE)}
    />
  );
}

export function FileName({ name }: { name: string }) {
  const { extension, stem } = shortenFileName(name);
  return (
    <bdi className={styles.fileName} dir="ltr">
      {stem}
      {extension !== null && (
        <>
          .<span className={styles.extension}>{extension}</span>
        </>
      )}
    </bdi>
  );
}
