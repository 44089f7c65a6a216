/*
 * Offers the colour sets for blocks in a submenu of the settings. A click on an ordinary set makes
 * a new theme from the current one and passes it to `useChangeTheme`. The custom set works
 * differently: its entry opens the add-on's settings, and while it is in use the ordinary sets
 * cannot be chosen.
 */
import linkSvg from "lucide-static/icons/external-link.svg?raw";
import type { ReactNode } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import { useEditorState } from "../../../lib/store-hooks.ts";
import {
  BLOCKS_CUSTOM,
  BLOCKS_DARK,
  BLOCKS_HIGH_CONTRAST,
  BLOCKS_MAP,
  BLOCKS_THREE,
  type Blocks,
} from "../../../lib/themes/theme.ts";
import { CheckMark } from "./check-mark.tsx";
import styles from "./settings-menu.module.css";
import { SubmenuItem } from "./submenu-item.tsx";
import { useChangeTheme } from "./use-change-theme.ts";

const linkIcon = whiteIcon(linkSvg);

const names = defineMessages({
  [BLOCKS_THREE]: { id: "pq.blockColors.three", defaultMessage: "Original", description: "Block colours" },
  [BLOCKS_HIGH_CONTRAST]: {
    id: "pq.blockColors.highContrast",
    defaultMessage: "High Contrast",
    description: "Block colours",
  },
  [BLOCKS_DARK]: { id: "pq.blockColors.dark", defaultMessage: "Dark (Beta)", description: "Block colours" },
  [BLOCKS_CUSTOM]: {
    id: "pq.blockColors.custom",
    defaultMessage: "Customize in Addon Settings",
    description: "Block colours",
  },
});

/**
 * The custom set is left out on purpose of this list, because its entry runs another handler and
 * is drawn only if the host passes one.
 */
const choices: Blocks[] = [BLOCKS_THREE, BLOCKS_HIGH_CONTRAST, BLOCKS_DARK];

interface Props {
  /** Opens the settings of the add-on that makes colours of one's own. */
  onOpenCustomSettings?: () => void;
}

export function BlockColorsMenu({ onOpenCustomSettings }: Props) {
  const theme = useEditorState((state) => state.zorbelGui.theme.theme);
  const onChangeTheme = useChangeTheme();
  // The add-on decides while it is on.
  const isCustom = theme.blocks === BLOCKS_CUSTOM;
  // With the custom set in use, the three choices are dimmed and none is ticked; the tick goes to
  // the custom entry. If `onOpenCustomSettings` is missing, that entry is absent and no tick shows
  // at all.
  return (
    <SubmenuItem
      icon={<BlockColorsIcon blocks={theme.blocks} />}
      label={<FormattedMessage defaultMessage="Block Colors" description="Submenu" id="pq.menuBar.blockColors" />}
      menu="blocksThemeMenu"
    >
      {choices.map((blocks) => (
        <BlockColorsMenuItem
          blocks={blocks}
          isDisabled={isCustom}
          isSelected={blocks === theme.blocks}
          key={blocks}
          onClick={() => onChangeTheme(theme.set("blocks", blocks))}
        />
      ))}
      {onOpenCustomSettings && (
        <BlockColorsMenuItem blocks={BLOCKS_CUSTOM} isSelected={isCustom} onClick={onOpenCustomSettings}>
          <img alt="" className={styles.openLink} draggable={false} height={20} src={linkIcon} width={20} />
        </BlockColorsMenuItem>
      )}
    </SubmenuItem>
  );
}

interface ItemProps {
  blocks: Blocks;
  /**
   * Comes after the name; the custom entry puts its link picture here.
   */
  children?: ReactNode;
  isDisabled?: boolean;
  isSelected: boolean;
  /**
   * May be passed for a disabled item as well, since the item itself drops it.
   */
  onClick: () => void;
}

function BlockColorsMenuItem({ blocks, children, isDisabled, isSelected, onClick }: ItemProps) {
  // Being disabled is made of two parts that belong together: the handler is withheld, and the
  // class dims the content. The class alone would leave the item working.
  return (
    <MenuItem isSelected={isSelected} onClick={isDisabled ? undefined : onClick}>
      <div className={classNames(styles.option, isDisabled && styles.disabled)}>
        <CheckMark isSelected={isSelected} />
        <BlockColorsIcon blocks={blocks} />
        <FormattedMessage {...names[blocks]} />
        {children}
      </div>
    </MenuItem>
  );
}

/** Three stacked blocks in colours of the set. */
function BlockColorsIcon({ blocks }: { blocks: Blocks }) {
  // One block for each of three categories, filled with its primary colour and outlined in its
  // tertiary one. The tops lie 6 apart, at 3.5, 9.5 and 15.5. A body is 5 high with a bump of 1
  // below it, so the first body ends at 8.5 and its bump at 9.5, just above the next block's
  // notch, which dips to 10.5. The last bump ends at 21.5, inside the 24 of the view box.
  const { event, motion, looks } = BLOCKS_MAP[blocks].colors;
  return (
    <svg aria-hidden="true" height={24} viewBox="0 0 24 24" width={24}>
      {[event, motion, looks].map(({ primary, tertiary }, index) => (
        <path
          d={`M3.5 ${3.5 + 6 * index}h3l1 1h3l1-1h9v5h-9l-1 1h-3l-1-1h-3z`}
          fill={primary}
          key={index}
          stroke={tertiary}
          strokeLinejoin="round"
        />
      ))}
    </svg>
  );
}
