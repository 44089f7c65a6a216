import { Fragment, type ReactNode, useEffect, useMemo } from "react";
import { createIntl, RawIntlProvider } from "react-intl";
import { formattingLocale, pluralRules } from "../../lib/locales/locale-names.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorState } from "../../lib/store-hooks.ts";

/** Texts of the current language. Its key is the locale: a change of language mounts everything inside anew. */
export function LocalizedMessages({ children }: { children: ReactNode }) {
  const { locale, messages } = useEditorState((state) => state.locales);
  // Screen readers choose their voice by it, and the browser the shapes of Chinese and Japanese characters.
  useEffect(() => {
    document.documentElement.lang = locale;
  }, [locale]);
  const intl = useMemo(() => {
    const formatting = { locale: formattingLocale(locale), defaultLocale: "en", onError: reportTextError };
    const made = createIntl({ ...formatting, messages, textComponent: Fragment });
    // The formatter itself takes the language in which numbers are written, and for some that is English.
    made.formatters.getPluralRules = () => pluralRules(locale);
    return made;
  }, [locale, messages]);
  return (
    <RawIntlProvider key={locale} value={intl}>
      {children}
    </RawIntlProvider>
  );
}

// A missing translation shows the English wording; that is no error.
function reportTextError(error: { code: string }): void {
  if (error.code !== "MISSING_TRANSLATION") guiLog.error(error);
}
