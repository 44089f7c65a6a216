/*
 * Offers the sort orders and the page buttons for one online list. The list object holds the state
 * and the show function; a click calls show with the present query and either a sort field or a
 * page, and the result comes back through the props.
 */
import { fixedText } from "../../../lib/fixed-text.ts";
import { type VantleList, type VantleSortField, vantleSortFields } from "../../../lib/libraries/extensions/vantle.ts";
import styles from "./extension-library.module.css";

interface Props {
  list: VantleList;
  /** What is searched for. */
  query: string;
}

/** Order and pages of the extensions on Vantle. */
export function VantleControl({ list, query }: Props) {
  const { hasMore, isLoading, page, show, total } = list;
  // A total of null leaves out the second half of the line, whereas 0 is still shown.
  const pageText = fixedText("第 {page} 页", { page });
  // Pages count from 1, so there is no way back from page 1. Both page buttons are locked during
  // loading, which keeps quick clicks from asking for a neighbour of an outdated page.
  return (
    <>
      <div className={styles.sidebarTitle}>{fixedText("推荐方式")}</div>
      {Object.entries(vantleSortFields).map(([field, text]) => (
        <button
          aria-pressed={field === list.sortField}
          className={styles.pill}
          key={field}
          type="button"
          onClick={() => show({ query, sortField: field as VantleSortField })}
        >
          {fixedText(text)}
        </button>
      ))}
      <div className={styles.pageLine}>
        {pageText}
        {total !== null && fixedText(" / 共 {total} 个", { total })}
      </div>
      <div className={styles.pageButtons}>
        <button
          className={styles.pill}
          disabled={page <= 1 || isLoading}
          type="button"
          onClick={() => show({ query, page: page - 1 })}
        >
          {fixedText("上一页")}
        </button>
        <button
          className={styles.pill}
          disabled={!hasMore || isLoading}
          type="button"
          onClick={() => show({ query, page: page + 1 })}
        >
          {fixedText("下一页")}
        </button>
      </div>
    </>
  );
}
