import { FormattedMessage } from "react-intl";
import { addresses } from "#distribution/product.ts";

interface Props {
  /** The name of the page. */
  slug: string;
}

/** A link into the documentation, which ends a help text. */
export function LearnMoreSuffix({ slug }: Props) {
  if (!addresses.documentation) return null;
  return (
    <>
      {" "}
      <a href={addresses.documentation + slug} rel="noopener noreferrer" target="_blank">
        <FormattedMessage defaultMessage="Learn more." id="gui.alerts.cloudInfoLearnMore" />
      </a>
    </>
  );
}
