/*
 * Catches an error thrown while an add-on's entry is rendered and draws a plain row in its place,
 * with the error and, for custom add-ons, a way to delete it. The error stays until the boundary
 * is mounted anew, since nothing here clears it.
 */
import { Component, type ReactNode } from "react";
import styles from "./addon-entry.module.css";
import { DeleteCustomAddon } from "./addon-entry.tsx";
import type { ShownAddon } from "./shown-addons.ts";
import { text } from "./texts.ts";

interface Props extends ShownAddon {
  children: ReactNode;
  onDelete: (id: string, name: string) => void;
}

/** An add-on that cannot be drawn leaves the others alone, and can be deleted. */
export class EntryBoundary extends Component<Props, { error: unknown }> {
  override state = { error: null };

  static getDerivedStateFromError(error: unknown) {
    return { error };
  }

  override render() {
    const { error } = this.state;
    if (error === null) return this.props.children;
    // The row shows the id and not the translated name, so it needs little from a manifest that
    // may have caused the error.
    const { id, manifest, onDelete } = this.props;
    return (
      <div className={styles.entry}>
        <div className={styles.title}>
          <span className={styles.name}>{id}</span>
          <span className={styles.summary}>{text("cannotShow", { error: String(error) })}</span>
          <DeleteCustomAddon id={id} manifest={manifest} onDelete={onDelete} />
        </div>
      </div>
    );
  }
}
