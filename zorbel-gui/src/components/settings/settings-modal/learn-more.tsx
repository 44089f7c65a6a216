import type { ReactNode } from "react";
import { FormattedMessage } from "react-intl";
import { addresses } from "#distribution/product.ts";

interface Props {
  /** The name of the page. */
  slug: string;
}

/** A link into the documentation. */
export function LearnMoreLink({ children, slug }: Props & { children: ReactNode }) {
  return (
    <a href={addresses.documentation + slug} rel="noopener noreferrer" target="_blank">
      {children}
    </a>
  );
}

/** Ends a help text. */
export function LearnMoreSuffix({ slug }: Props) {
  return (
    <>
      {" "}
      <LearnMoreLink slug={slug}>
        <FormattedMessage defaultMessage="Learn more." id="gui.alerts.cloudInfoLearnMore" />
      </LearnMoreLink>
    </>
  );
}
