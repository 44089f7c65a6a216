/*
 * Shows the dialog that lists restore points and lets the user choose how often they are made. It
 * keeps no state: the data and the outcome of each action come in through props, and each choice
 * goes out through a callback. The body passes its props whole to RestorePoints, which settles on
 * an error, a loading text, an empty text or the list. The interval select sits above that and
 * stays usable in all four cases.
 */
import type { ChangeEventHandler } from "react";
import { FormattedMessage, useIntl } from "react-intl";
import { inKana } from "#runtime/util/kana.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Notice } from "#widgets/dialogs/notice.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { messages } from "../../../containers/project/restore-points/messages.ts";
import type { ListedRestorePoint } from "../../../lib/restore-points/store.ts";
import { formatRestorePointSize } from "./format-size.ts";
import { RestorePointListItem } from "./restore-point-list-item.tsx";
import styles from "./restore-point-modal.module.css";

interface Props {
  /**
   * Null when nothing went wrong. Any other non-empty text takes the place of the list.
   */
  error: string | null;
  /** Milliseconds; negative for never. */
  interval: number;
  /**
   * Asked per restore point, so an export under way disables the buttons of its own row and not
   * those of the others.
   */
  isExporting: (id: number) => boolean;
  isLoading: boolean;
  restorePoints: ListedRestorePoint[];
  /**
   * Given by the caller, not summed from the rows. Each row counts its assets in full, so adding
   * up the rows would count shared costumes and sounds more than once.
   */
  totalSize: number;
  /**
   * Receives the raw change event, in which the chosen interval is text such as "300000" and not a
   * number.
   */
  onChangeInterval: ChangeEventHandler<HTMLSelectElement>;
  onClickDelete: (id: number) => void;
  onClickDeleteAll: () => void;
  onClickExport: (id: number) => void;
  onClickLoad: (id: number) => void;
  onRequestClose: () => void;
}

export function RestorePointModal(props: Props) {
  const intl = useIntl();
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={intl.formatMessage(messages.title)}
      id="restorePointModal"
      onRequestClose={props.onRequestClose}
    >
      <div className={textStyles.body}>
        <p>
          <FormattedMessage
            defaultMessage="{APP_NAME} periodically saves restore points on your computer to help recover your project if you forget to save. This is intended as a last resort for recovery. Your computer may silently delete these restore points at any time. DO NOT rely on this feature."
            description="What restore points are"
            id="pq.restorePoints.description"
          />
        </p>
        <label>
          <FormattedMessage
            defaultMessage="Restore points are created {time}."
            description="How often; time is a choice such as every 5 minutes"
            id="pq.restorePoints.intervalOption"
            values={{
              time: <RestorePointIntervalSelect interval={props.interval} onChange={props.onChangeInterval} />,
            }}
          />
        </label>
        {props.interval < 0 && (
          <Notice tone="danger">
            <b>
              <FormattedMessage
                defaultMessage="Disabling restore points is dangerous."
                description="Warning while restore points are off"
                id="pq.restorePoints.off"
              />
            </b>
          </Notice>
        )}
        <RestorePoints {...props} />
      </div>
    </Modal>
  );
}

/**
 * The order of the checks matters: an error wins over loading, and loading wins over an empty
 * list. Otherwise a list that has not arrived yet would be announced as "No restore points found."
 */
function RestorePoints(props: Props) {
  const { error, isExporting, isLoading, restorePoints, totalSize } = props;
  if (error) {
    return (
      <div>
        <p>
          <FormattedMessage
            defaultMessage="Restore points are not available due to an error:"
            description="Heading above an error"
            id="pq.restorePoints.unavailable"
          />
        </p>
        <p className={styles.errorMessage}>{error}</p>
      </div>
    );
  }
  if (isLoading) {
    return (
      <div>
        <FormattedMessage
          defaultMessage="Loading..."
          description="Restore points are being read"
          id="pq.restorePoints.loading"
        />
      </div>
    );
  }
  // Returning here also leaves out the storage estimate and the button that deletes everything,
  // which have no use without restore points.
  if (restorePoints.length === 0) {
    return (
      <div>
        <FormattedMessage
          defaultMessage="No restore points found."
          description="The list is empty"
          id="pq.restorePoints.empty"
        />
      </div>
    );
  }
  // Each point's fields are spread into its row, and the id doubles as the key, so a row keeps its
  // loaded thumbnail when another is deleted. The ids must therefore be unique within the list.
  return (
    <>
      <div className={styles.restorePointContainer}>
        {restorePoints.map((point) => (
          <RestorePointListItem
            {...point}
            isExporting={isExporting(point.id)}
            key={point.id}
            onClickDelete={props.onClickDelete}
            onClickExport={props.onClickExport}
            onClickLoad={props.onClickLoad}
          />
        ))}
      </div>
      <div className={styles.extraContainer}>
        <div>
          <div>
            <FormattedMessage
              defaultMessage="Estimated storage used: {size}"
              description="Space taken by all restore points"
              id="pq.restorePoints.size"
              values={{ size: formatRestorePointSize(totalSize) }}
            />
          </div>
          <div className={styles.totalSizeDescription}>
            <FormattedMessage
              defaultMessage="Costumes or sounds used by multiple restore points are only stored once."
              description="Why the total is less than the sum"
              id="pq.restorePoints.size2"
            />
          </div>
        </div>
        <button className={styles.deleteAllButton} type="button" onClick={props.onClickDeleteAll}>
          <FormattedMessage
            defaultMessage="Delete All"
            description="Deletes all restore points"
            id="pq.restorePoints.deleteAll"
          />
        </button>
      </div>
    </>
  );
}

/**
 * The choices offered, in milliseconds and in the order shown. The negative entry switches restore
 * points off. A new positive entry should be a whole number of minutes, because the label rounds:
 * 90,000 would read as 2 minutes.
 */
const INTERVALS = [60_000, 300_000, 600_000, 900_000, 1_800_000, -1];

/**
 * A select controlled by the interval prop: a choice shows only once the caller passes the new
 * value back.
 */
function RestorePointIntervalSelect(props: { interval: number; onChange: ChangeEventHandler<HTMLSelectElement> }) {
  const { interval, onChange } = props;
  const intl = useIntl();
  // Negative values are caught first, before any division. One minute has a message of its own,
  // and the rest are put in minutes, so 300,000 / 60,000 gives 5.
  const label = (value: number) => {
    if (value < 0) return intl.formatMessage(messages.never);
    if (value === 60_000) return intl.formatMessage(messages.oneMinute);
    return inKana(intl.locale, intl.formatMessage(messages.minutes, { n: Math.round(value / 60_000) }));
  };
  // An interval outside the list, say 120,000, gets an extra option reading "every 120000ms".
  // Without it the select would have no option matching its value and could not show the setting
  // in force.
  return (
    <select value={interval} onChange={onChange}>
      {INTERVALS.map((value) => (
        <option key={value} value={value}>
          {label(value)}
        </option>
      ))}
      {!INTERVALS.includes(interval) && <option value={interval}>{`every ${interval}ms`}</option>}
    </select>
  );
}
