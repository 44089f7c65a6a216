import { type ReactNode, useEffect } from "react";
import { IntlProvider } from "react-intl";
import { formattingLocale } from "../../lib/locales/locale-names.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorState } from "../../lib/store-hooks.ts";

/** Texts of the current language. Its key is the locale: a change of language mounts everything inside anew. */
export function LocalizedMessages({ children }: { children: ReactNode }) {
  const { locale, messages } = useEditorState((state) => state.locales);
  // Screen readers choose their voice by it, and the browser the shapes of Chinese and Japanese characters.
  useEffect(() => {
    document.documentElement.lang = locale;
  }, [locale]);
  return (
    <IntlProvider
      defaultLocale="en"
      key={locale}
      locale={formattingLocale(locale)}
      messages={messages}
      onError={reportTextError}
    >
      {children}
    </IntlProvider>
  );
}

// A missing translation shows the English wording; that is no error.
function reportTextError(error: { code: string }): void {
  if (error.code !== "MISSING_TRANSLATION") guiLog.error(error);
}
