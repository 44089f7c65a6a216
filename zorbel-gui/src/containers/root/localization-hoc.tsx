/*
 * Watches the store's locale and hands each new value to onSetLanguage.
 */
import type { Wrapper } from "../../lib/editor-props.ts";
import { useChanges, useEditorState } from "../../lib/store-hooks.ts";

/** Tells the embedding page when the language has changed. */
export const LocalizationHOC: Wrapper = (Inner) =>
  function Localization({ onSetLanguage, ...props }) {
    const locale = useEditorState((state) => state.locales.locale);
    useChanges("localization", { locale }, (before) => {
      // At the first update there is no earlier locale, so the starting language is not reported.
      if (before.locale && before.locale !== locale) onSetLanguage?.(locale);
    });
    return <Inner {...props} />;
  };
