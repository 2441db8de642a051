/*
 * Reports a storage class change that is no longer running. A change without an `outcome` failed
 * as a whole and shows just its `reason`; otherwise a headline counts what was moved, followed by
 * the objects that stayed, those that lost something and the tags that can be restored, each only
 * if there are some. Progress in restoring tags is written back to the shared store.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import { storageClassLabel } from '../storageClassLabel.ts';
import { type ClassChange, setClassChange, useClassChange } from './classChangesStore.ts';
import { ObjectReasons } from './ObjectReasons.tsx';
import { TagRestorePanel } from './TagRestorePanel.tsx';

/** How the last change of a bucket's storage class has ended: what has stayed, and what has lost something. */
export function ChangeOutcome({ bucketName, change }: { bucketName: string; change: ClassChange }) {
  // Where the store keeps this change; `onRemaining` writes a copy there in which only
  // `tagRestoreAvailable` differs.
  const { place } = useClassChange(bucketName);
  const { storageClass, outcome, reason } = change;
  if (!outcome)
    return (
      <InlineNotice variant="danger" title="Failed to update storage class">
        {reason}
      </InlineNotice>
    );
  // Missing lists count as empty. With `updatedCount` 8 and two `errors`, the headline says 8
  // objects moved, as a warning, and the two are listed below it.
  const { updatedCount, errors = [], losses = [], tagMismatchCount, warning } = outcome;
  const label = storageClassLabel(storageClass);
  return (
    <>
      <InlineNotice
        variant={errors.length ? 'warning' : 'success'}
        title={`${pluralizeCount(updatedCount, 'object')} moved to ${label}`}
      >
        {warning}
      </InlineNotice>
      {errors.length > 0 && (
        <ObjectReasons
          title={`${pluralizeCount(errors.length, 'object')} stayed in the old class`}
          objects={errors.map(({ key, error }) => ({ key, reason: error }))}
        >
          Apply the transition again to try these once more. What has moved already is left alone.
        </ObjectReasons>
      )}
      {losses.length > 0 && (
        <ObjectReasons
          title={`${pluralizeCount(losses.length, 'object')} moved, but lost something`}
          objects={losses.map(({ key, error }) => ({ key, reason: error }))}
        />
      )}
      {tagMismatchCount > 0 && (
        <TagRestorePanel
          bucketName={visibleName(bucketName)}
          outcome={outcome}
          onRemaining={(tagRestoreAvailable) =>
            setClassChange(place, { ...change, outcome: { ...outcome, tagRestoreAvailable } })
          }
        />
      )}
    </>
  );
}
