/*
 * Draws the sources of extensions as a column of buttons, followed by the one for a custom
 * extension and then by the caller's own controls. For each source it asks the parent how loading
 * stands and shows either a spinner or the number of extensions. Clicks only report back through
 * callbacks; the parent keeps the choice and passes it in again as the selected source.
 */
import type { ReactNode } from "react";
import { FormattedMessage } from "react-intl";
import { Spinner } from "#widgets/progress/spinner.tsx";
import { type ExtensionSource, extensionSources } from "../../../lib/libraries/extensions/sources.ts";
import styles from "./extension-library.module.css";

interface Props {
  /** Further controls of the chosen source. */
  children: ReactNode;
  /**
   * A source may be absent, for example before its list has arrived, and is then shown with 0.
   */
  counts: Partial<Record<ExtensionSource, number>>;
  /**
   * Is merely compared with each source, so a value that is not in the list leaves every source
   * button unpressed.
   */
  selectedSource: ExtensionSource;
  /**
   * Sets both which buttons appear and their order. A source must occur once, because it is the
   * React key, and needs an entry in extensionSources for its label.
   */
  sources: readonly ExtensionSource[];
  /**
   * Runs for every source on each render, so it has to be quick and must not change state.
   */
  stateOf: (source: ExtensionSource) => { hasFailed?: boolean; isLoading?: boolean };
  onCustomExtension: () => void;
  onSourceSelect: (source: ExtensionSource) => void;
}

/** The places where extensions come from, with the number of those that they offer now. */
export function ExtensionSidebar(props: Props) {
  const { children, counts, selectedSource, sources, stateOf, onCustomExtension, onSourceSelect } = props;
  return (
    <div className={styles.sidebar}>
      <div className={styles.sidebarTitle}>
        <FormattedMessage
          defaultMessage="Sources"
          description="Above the places where extensions come from"
          id="pq.extensionLibrary.sourcesTitle"
        />
      </div>
      {sources.map((source) => {
        // The two flags are drawn independently. A failure adds a line below the name, while
        // loading decides between spinner and number, so a source that failed and is not loading
        // still shows its count.
        const { hasFailed, isLoading } = stateOf(source);
        return (
          <button
            aria-pressed={source === selectedSource}
            className={styles.source}
            key={source}
            type="button"
            onClick={() => onSourceSelect(source)}
          >
            <span>
              <FormattedMessage {...extensionSources[source].label} />
              {hasFailed && (
                <span className={styles.sourceFailure}>
                  <FormattedMessage
                    defaultMessage="Could not be loaded"
                    description="Below the name of an online gallery"
                    id="pq.extensionLibrary.sourceFailed"
                  />
                </span>
              )}
            </span>
            {isLoading ? (
              <Spinner level="primary" small />
            ) : (
              <span className={styles.sourceCount}>{counts[source] ?? 0}</span>
            )}
          </button>
        );
      })}
      <button className={styles.sidebarAction} type="button" onClick={onCustomExtension}>
        <FormattedMessage
          defaultMessage="加载自定义扩展"
          description="Opens the dialog that loads an extension from an address, a file or text"
          id="pq.extensionLibrary.action.custom"
        />
      </button>
      {children}
    </div>
  );
}
