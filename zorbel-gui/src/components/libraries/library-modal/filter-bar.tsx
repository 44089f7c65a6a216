/*
 * Draws the controls above a library's cards: search field, tag buttons, quick filters and an
 * action, leaving out what the owner does not supply. It keeps no state; the query and the chosen
 * tag come in as props, and changes go back through the callbacks. An "All" button is put before
 * the given tags, so choosing it clears the tag by the same path as any other.
 */
import type { ChangeEvent, ReactNode } from "react";
import { defineMessages } from "react-intl";
import { Divider } from "#widgets/layout/divider.tsx";
import type { LibraryTag } from "../../../lib/libraries/library-tags.ts";
import { Filter } from "../filter/filter.tsx";
import { TagButton } from "../tag-button/tag-button.tsx";
import styles from "./library.module.css";
import { ALL_TAG } from "./library-list.ts";

const messages = defineMessages({
  all: { id: "gui.library.allTag", defaultMessage: "All", description: "Button that shows the whole library" },
});

/** What a library has in its bar, all of it optional. */
export interface FilterBarContents {
  /** Shows the search field. */
  filterable?: boolean;
  /**
   * An empty array still draws the "All" button; only a missing one leaves the tags out.
   */
  tags?: readonly LibraryTag[];
  quickFilters?: ReactNode;
  /** Stands at the far end. */
  headerAction?: ReactNode;
}

interface Props extends FilterBarContents {
  filterQuery: string;
  /**
   * Must be in lower case, since it is compared with the lowered tag: "Animals" here would mark no
   * button as active.
   */
  selectedTag: string;
  onFilterChange: (event: ChangeEvent<HTMLInputElement>) => void;
  onFilterClear: () => void;
  onTagClick: (tag: string) => void;
}

/** Narrows the list of a library. */
export function FilterBar(props: Props) {
  const { filterable, filterQuery, headerAction, quickFilters, selectedTag, tags } = props;
  return (
    <div className={styles.filterBar}>
      {filterable && (
        <Filter
          className={styles.filterBarItem}
          filterQuery={filterQuery}
          onChange={props.onFilterChange}
          onClear={props.onFilterClear}
        />
      )}
      {filterable && (tags || quickFilters) && <Divider className={styles.divider} />}
      {tags && (
        <div className={styles.tagWrapper}>
          {[{ tag: ALL_TAG, intlLabel: messages.all }, ...tags].map(({ intlLabel, tag }) => (
            <TagButton
              active={selectedTag === tag.toLowerCase()}
              intlLabel={intlLabel}
              key={tag}
              tag={tag}
              onClick={props.onTagClick}
            />
          ))}
        </div>
      )}
      {quickFilters}
      {headerAction && <div className={styles.headerAction}>{headerAction}</div>}
    </div>
  );
}
