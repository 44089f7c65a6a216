/*
 * Shows a warning icon in the menu bar while the store holds compile errors, with a dropdown that
 * lists them. The component only reads that list and never clears it, so the icon goes when other
 * code empties it. Links to the community chat come first if the product has an address for it.
 */
import alertSvg from "lucide-static/icons/triangle-alert.svg?raw";
import { FormattedMessage, useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem, MenuItemLink } from "#widgets/menus/menu.tsx";
import { useEditorState } from "../../lib/store-hooks.ts";
import styles from "./menu-bar.module.css";
import { MenuBarMenu } from "./menu-bar-menu.tsx";
import { caretIcon } from "./menu-bar-title.tsx";

const errorIcon = whiteIcon(alertSvg);

/** Scripts that could not be compiled, newest first. */
export function ErrorMenu() {
  const intl = useIntl();
  // Subscribes to the list, so the icon appears and disappears without any action by the parent.
  const errors = useEditorState((state) => state.zorbelGui.pq.compileErrors);
  // Must stay below the hooks. Returning null also unmounts `MenuBarMenu`, whose cleanup closes
  // the menu in the store, so a later error does not bring it back open.
  if (errors.length === 0) return null;
  const label = intl.formatMessage({
    id: "gui.menuBar.errors",
    defaultMessage: "Errors",
    description: "Names the icon whose menu lists the scripts that cannot run",
  });
  // The first error starts a section, which sets the list apart from the links. Errors and ids are
  // turned into strings because they need not be strings; ids must differ, as they serve as React
  // keys. The tooltip of an entry holds the error without the sprite's name.
  return (
    <MenuBarMenu
      label={label}
      menu="errorsMenu"
      title={
        <>
          <img alt="" aria-hidden draggable={false} height={20} src={errorIcon} title={label} width={20} />
          <img alt="" draggable={false} height={5} src={caretIcon} width={8} />
        </>
      }
    >
      {addresses.chat && (
        <>
          <MenuItemLink href={addresses.chat}>
            <FormattedMessage
              defaultMessage="Some scripts encountered errors."
              description="Link to the community's chat"
              id="pq.menuBar.reportError1"
            />
          </MenuItemLink>
          <MenuItemLink href={addresses.chat}>
            <FormattedMessage
              defaultMessage="This is a bug. Please report it."
              description="Link to the community's chat"
              id="pq.menuBar.reportError2"
            />
          </MenuItemLink>
        </>
      )}
      {errors.map(({ id, sprite, error }, index) => (
        <MenuItem
          className={styles.entry}
          dir="auto"
          key={String(id)}
          startsSection={index === 0}
          title={String(error)}
        >
          <FormattedMessage
            defaultMessage="{sprite}: {error}"
            description="A script that could not be compiled"
            id="pq.menuBar.compileError"
            values={{ sprite, error: String(error) }}
          />
        </MenuItem>
      ))}
    </MenuBarMenu>
  );
}
