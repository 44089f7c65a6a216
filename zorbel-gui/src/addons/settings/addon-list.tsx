/*
 * Shows the add-ons as collapsible groups while the search is empty, and otherwise as one flat
 * list of hits. Both ways end in `Entries`, which puts each add-on into an error boundary of its
 * own. The groups and the search index are derived from `addons` and rebuilt when that array is a
 * new one, so a caller should pass the same array between renders.
 */
import arrowIcon from "lucide-static/icons/chevron-down.svg";
import addonsIcon from "lucide-static/icons/puzzle.svg";
import { useMemo, useState } from "react";
import { AddonEntry } from "./addon-entry.tsx";
import styles from "./addon-list.module.css";
import { EntryBoundary } from "./entry-boundary.tsx";
import { AddonSearch, addonSearchItems } from "./search.ts";
import { type AddonGroup, buildAddonGroups, type ShownAddon } from "./shown-addons.ts";
import { text } from "./texts.ts";

/**
 * The cut keeps the first hits in the order in which `search` returns them.
 */
const MOST_HITS = 20;

interface Shared {
  /** Ids of the add-ons that were changed since the editors last loaded. */
  changed: ReadonlySet<string>;
  isDebugging: boolean;
  onDelete: (id: string, name: string) => void;
}
interface Props extends Shared {
  addons: ShownAddon[];
  search: string;
}

/** The add-ons in groups, or those that a search finds. */
export function AddonList({ addons, search, ...shared }: Props) {
  const groups = useMemo(() => buildAddonGroups(addons), [addons]);
  // A hit's `index` is used below as a position in `addons`, so the items must go in unfiltered
  // and in the same order.
  const index = useMemo(
    () => new AddonSearch(addons.map(({ id, manifest }) => addonSearchItems(id, manifest))),
    [addons],
  );
  if (addons.length === 0) {
    return (
      <div className={styles.empty}>
        <img alt="" src={addonsIcon} />
        {text("noAddons")}
      </div>
    );
  }
  if (search === "") return groups.map((group) => <Group key={group.label} group={group} {...shared} />);
  const hits = index.search(search).slice(0, MOST_HITS);
  if (hits.length === 0) return <div className={styles.noResults}>{text("noResults")}</div>;
  return <Entries addons={hits.map((hit) => addons[hit.index]!)} {...shared} />;
}

function Group({ group: { label, isOpen: isOpenAtFirst, addons }, ...shared }: Shared & { group: AddonGroup }) {
  // `isOpenAtFirst` counts only when the group is mounted. A search unmounts the groups, so after
  // it they are open or closed as at first, whatever the user had clicked.
  const [isOpen, setOpen] = useState(isOpenAtFirst);
  if (addons.length === 0) return null;
  return (
    <section>
      <button aria-expanded={isOpen} className={styles.group} type="button" onClick={() => setOpen(!isOpen)}>
        <img alt="" src={arrowIcon} />
        {text(label, { number: addons.length })}
      </button>
      {isOpen && <Entries addons={addons} {...shared} />}
    </section>
  );
}

/**
 * `changed` is taken out of the shared props so that each entry gets only its own yes or no.
 */
function Entries({ addons, changed, ...shared }: Shared & { addons: ShownAddon[] }) {
  return (
    <div className={styles.entries}>
      {addons.map((addon) => (
        <EntryBoundary key={addon.id} {...addon} onDelete={shared.onDelete}>
          <AddonEntry {...addon} {...shared} isChanged={changed.has(addon.id)} />
        </EntryBoundary>
      ))}
    </div>
  );
}
