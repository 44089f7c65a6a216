/*
 * Renders one restore point as a clickable row with its picture, title, age, size and asset count.
 * A click on the row loads the point, while the two buttons inside it export or delete and keep
 * their clicks from reaching the row. The age is worked out from the clock at each render, and no
 * timer here refreshes it. The picture is read from the store separately, so the row appears
 * before it, and its object URL belongs to the row, which must release it.
 */
import exportSvg from "lucide-static/icons/download.svg?raw";
import deleteSvg from "lucide-static/icons/trash-2.svg?raw";
import { type MouseEvent, useEffect, useState } from "react";
import { FormattedMessage, useIntl } from "react-intl";
import { inKana } from "#runtime/util/kana.ts";
import { buttonLabels } from "#widgets/buttons/labels.ts";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import { greyIcon } from "#widgets/icons/index.ts";
import { isHistoryFile } from "../../../git/repository.ts";
import { guiLog } from "../../../lib/log.ts";
import { type ListedRestorePoint, RestorePointStore } from "../../../lib/restore-points/store.ts";
import { SmallPicture } from "../../assets/small-picture.tsx";
import { formatRestorePointSize } from "./format-size.ts";
import styles from "./restore-point-modal.module.css";

const exportIcon = greyIcon(exportSvg);
const deleteIcon = greyIcon(deleteSvg);

/**
 * The callbacks take the id, so the list can hand the same functions to every row.
 */
interface Props extends ListedRestorePoint {
  isExporting: boolean;
  onClickDelete: (id: number) => void;
  onClickExport: (id: number) => void;
  onClickLoad: (id: number) => void;
}

export function RestorePointListItem(props: Props) {
  const { assets, created, id, isExporting, projectSize, thumbnailSize, title } = props;
  const intl = useIntl();
  const sizes = Object.values(assets);
  // Adds the sizes of all assets to those of the project and the thumbnail: 200,000 + 50,000 +
  // assets of 1,000,000 and 500,000 give 1,750,000 bytes. History files count here, though the
  // number of assets shown below leaves them out.
  const totalSize = sizes.reduce((sum, size) => sum + size, projectSize + thumbnailSize);
  // Without stopPropagation a click on export or delete would bubble up to the row and load the
  // restore point as well.
  const asButton = (act: (id: number) => void) => (event: MouseEvent) => {
    event.stopPropagation();
    act(id);
  };
  return (
    <div className={styles.restorePoint} role="button" tabIndex={0} onClick={() => props.onClickLoad(id)}>
      <div className={styles.thumbnailContainer}>
        <Thumbnail id={id} />
      </div>
      <div>
        <div className={styles.restorePointTitle}>
          <bdi>{title}</bdi>
        </div>
        <div>
          <Age created={created} />
        </div>
        <div>
          <bdi>{formatRestorePointSize(totalSize)}</bdi>
          {", "}
          <FormattedMessage
            defaultMessage="{n} assets"
            description="Number of costumes and sounds"
            id="pq.restorePoints.assets"
            values={{ n: Object.keys(assets).filter((name) => !isHistoryFile(name)).length }}
          />
        </div>
      </div>
      <div className={styles.restorePointButtons}>
        <RoundButton
          className={styles.restorePointButton}
          disabled={isExporting}
          onClick={asButton(props.onClickExport)}
        >
          <img alt={intl.formatMessage(buttonLabels.export)} draggable={false} src={exportIcon} />
        </RoundButton>
        <RoundButton
          className={styles.restorePointButton}
          disabled={isExporting}
          onClick={asButton(props.onClickDelete)}
        >
          <img alt={intl.formatMessage(buttonLabels.delete)} draggable={false} src={deleteIcon} />
        </RoundButton>
      </div>
    </div>
  );
}

/** The largest unit that fits, as in "3 hours ago (date, time)". */
function Age({ created }: { created: number }) {
  // The creation time is in seconds, while Date expects milliseconds.
  const date = new Date(created * 1000);
  const { locale, formatRelativeTime } = useIntl();
  const exact = `${date.toLocaleDateString(locale)}, ${date.toLocaleTimeString(locale)}`;
  // Negative for the past, which is the sign formatRelativeTime needs to say "ago".
  const seconds = Math.round(created - Date.now() / 1000);
  // A point made 12,000 seconds ago skips "day", takes "hour", and -12,000 / 3600 is cut to -3, so
  // "3 hours ago". At 0 seconds no unit fits and the last one, "second", is used.
  const [unit, length] = UNITS.find(([, unitLength]) => Math.abs(seconds) >= unitLength) ?? UNITS.at(-1)!;
  return (
    <>
      {inKana(locale, formatRelativeTime(Math.trunc(seconds / length), unit, { numeric: "auto" }))}
      {" ("}
      <bdi>{exact}</bdi>)
    </>
  );
}

/**
 * Must stay sorted from largest to smallest, because Age takes the first unit that fits and falls
 * back to the last.
 */
const UNITS = [
  ["day", 86_400],
  ["hour", 3600],
  ["minute", 60],
  ["second", 1],
] as const;

function Thumbnail({ id }: { id: number }) {
  // Undefined while it is being read, null when that failed.
  const [address, setAddress] = useState<string | null>();

  // Reads the picture again whenever the id changes. The two local variables belong to one run of
  // the effect, so a late answer cannot be mistaken for that of a newer run.
  useEffect(() => {
    let isGone = false;
    let shown: string | undefined;
    RestorePointStore.getThumbnail(id).then(
      (url) => {
        // The cleanup has already run and saw no URL to release, so one that arrives late is
        // revoked here instead of being shown.
        if (isGone) return URL.revokeObjectURL(url);
        shown = url;
        setAddress(url);
      },
      (error) => {
        guiLog.error("Could not read the thumbnail of a restore point", error);
        if (!isGone) setAddress(null);
      },
    );
    // Revoking frees the image data, which the browser would otherwise keep until the page is
    // closed.
    return () => {
      isGone = true;
      if (shown) URL.revokeObjectURL(shown);
    };
  }, [id]);

  // A failed read leaves a question mark in place of the picture. While the read is under way
  // nothing is drawn.
  if (address === null) return <div className={styles.thumbnailPlaceholder}>?</div>;
  return address && <SmallPicture className={styles.thumbnailImage} room={100} src={address} />;
}
