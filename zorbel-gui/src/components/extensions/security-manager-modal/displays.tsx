import { readDataAddress } from "#runtime/util/data-address.ts";
import { classNames } from "#widgets/class-names.ts";
import textStyles from "#widgets/dialogs/text-body.module.css";
import styles from "./displays.module.css";
import { shortenFileName } from "./file-names.ts";

const LONGEST_URL = 100;
/** Characters of an address whose content is shown. The web engine takes seconds to lay out more. */
const LONGEST_CODE = 500_000;

const shorten = (text: string, length: number) => (text.length > length ? `${text.slice(0, length)}...` : text);

/** Letters of every script, each of which counts once. What looks like a blank or covers others stays as it is sent. */
const readable = (path: string): string =>
  path.replace(/(?:%[89A-F][\dA-F])+/g, (signs) => {
    try {
      const letters = decodeURIComponent(signs);
      return /[^\p{L}\p{N}]|\p{Default_Ignorable_Code_Point}/u.test(letters) ? signs : letters;
    } catch {
      return signs;
    }
  });

/**
 * The site stands out and is whole, however long it is. A user name, which could pass for a site and push the real one out
 * of sight, is left out.
 */
function Address({ longest, url }: { longest: number; url: string }) {
  if (!URL.canParse(url)) return shorten(url, longest);
  const { hash, host, href, pathname, protocol, search } = new URL(url);
  if (host === "") return shorten(href, longest);
  const room = Math.max(longest - `${protocol}//${host}`.length, 0);
  return (
    <>
      {protocol}
      {"//"}
      <strong>{host}</strong>
      {shorten(readable(pathname + search + hash), room)}
    </>
  );
}

export function URLDisplay({ longest = LONGEST_URL, url }: { longest?: number; url: string }) {
  return (
    <p className={styles.url} dir="ltr">
      <Address longest={longest} url={url} />
    </p>
  );
}

/** What stands in a data: address, read as the extension's loader reads it; the address itself when it holds nothing. */
export function decodeDataURL(url: string): string {
  try {
    const isWhole = url.length - url.indexOf(",") <= LONGEST_CODE;
    return readDataAddress(url, LONGEST_CODE) + (isWhole ? "" : "...");
  } catch {
    return shorten(url, LONGEST_CODE);
  }
}

/** Code could stand out of sight, below empty lines or beyond many spaces, or read otherwise than it runs. */
export const unhide = (code: string): string =>
  code
    .replace(/\s{40,}/g, (space) => (space.includes("\n") ? "\n\n" : " "))
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `\\u${mark.charCodeAt(0).toString(16)}`);

export function Code({ text }: { text: string }) {
  return (
    <textarea
      autoComplete="off"
      className={classNames(textStyles.field, textStyles.code, styles.code)}
      dir="ltr"
      readOnly
      spellCheck={false}
      value={unhide(shorten(text, LONGEST_CODE))}
    />
  );
}

export const DataURLCode = ({ url }: { url: string }) => <Code text={decodeDataURL(url)} />;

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
