/*
 * Shows the metadata of an object as a form and decides whether it can be changed and saved. The
 * caller keeps the edits, and they carry the metadata they began from. Comparing that with the
 * latest reading tells whether the object was replaced meanwhile; if so, saving is blocked until
 * the user carries the changes over or discards them. Without edits the form simply shows the
 * latest reading.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { Button, DialogBody, FramedDialogFooter, InlineNotice } from '../../ui/index.ts';
import { type LastReading, RereadFailure } from '../ReadFailure.tsx';
import { MetadataFields } from './MetadataFields.tsx';
import {
  carryOver,
  changeOf,
  faultsOf,
  isSameObject,
  type MetadataEdits,
  type MetadataForm,
  toForm,
} from './metadataForm.ts';
import { ObjectFacts } from './ObjectFacts.tsx';
import { ReplacedNotice } from './ReplacedNotice.tsx';
import { useRewriteCircumstances } from './useRewriteCircumstances.ts';

interface Props {
  object: ObjectAddress;
  reading: LastReading<ObjectMetadata>;
  /**
   * Undefined while the form equals what was read.
   */
  edits: MetadataEdits | undefined;
  onEdit: (edits: MetadataEdits | undefined) => void;
  onSave: (edits: MetadataEdits) => void;
  isSaving: boolean;
  onClose: () => void;
}

/** The body and the buttons of the dialog, once the metadata has been read. */
export function MetadataEditor({ object, reading, edits: kept, onEdit, onSave, isSaving, onClose }: Props) {
  const found = reading.data;
  const circumstances = useRewriteCircumstances(object, found);
  // A single obstacle locks the fields. The other circumstances are mere warnings, shown once
  // there are edits.
  const isReadOnly = circumstances.some(({ isObstacle }) => isObstacle);
  // Edits that the latest reading has made pointless are ignored here, though the caller still
  // holds them.
  const edits = kept && hasChangesLeft(kept, found) ? kept : undefined;
  const shown = edits ?? { found, form: toForm(found) };
  // S3 changes metadata by rewriting the object, so during a save a new reading may differ because
  // of that very save.
  const isReplaced = !isSaving && !isSameObject(shown.found, found);
  const faults = faultsOf(shown);
  const canSave = !isReadOnly && !isReplaced && faults.isFine && changeOf(shown) !== undefined;

  const change = (form: MetadataForm) => {
    // Compared with what the edits began from, so undoing a change by hand leaves no edits, and
    // the Save and Discard buttons vanish. The comparison depends on key order: a form has to keep
    // the order that toForm gives it.
    const isAsFound = JSON.stringify(form) === JSON.stringify(toForm(shown.found));
    onEdit(isAsFound ? undefined : { found: shown.found, form });
  };

  return (
    <form
      className="contents"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page.
        event.preventDefault();
        // Enter can submit a form that shows no submit button, so the disabled button alone is not
        // enough.
        if (canSave) onSave(shown);
      }}
    >
      <div className="grid shrink-0 gap-2 px-5 pt-4 empty:hidden">
        {isReplaced && <ReplacedNotice edits={shown} now={found} />}
        {(isReadOnly || edits) &&
          circumstances.map(({ title, text }) => (
            <InlineNotice key={title} variant="warning" title={title}>
              {text}
            </InlineNotice>
          ))}
        <RereadFailure what="metadata" reading={reading} />
      </div>
      <DialogBody className="flex flex-col gap-5">
        <ObjectFacts found={found} />
        <MetadataFields
          form={shown.form}
          faults={faults}
          onChange={change}
          isFixed={isReadOnly || isSaving}
        />
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          Close
        </Button>
        {edits && (
          <Button variant="outline" disabled={isSaving} onClick={() => onEdit(undefined)}>
            Discard changes
          </Button>
        )}
        {isReplaced ? (
          // With a key: the click would save at once if the same button became the other one.
          <Button key="keep" onClick={() => onEdit(carryOver(shown, found))}>
            Keep my changes
          </Button>
        ) : (
          edits && (
            <Button type="submit" disabled={!canSave} loading={isSaving} loadingText="Saving...">
              Save Metadata
            </Button>
          )
        )}
      </FramedDialogFooter>
    </form>
  );
}

/** Whether there is still something to save: others may have made the same changes meanwhile. */
function hasChangesLeft(edits: MetadataEdits, now: ObjectMetadata): boolean {
  // The edits still fit the object they began from, so nothing has to be carried over.
  if (isSameObject(edits.found, now)) return true;
  const carried = carryOver(edits, now);
  // If someone else has set the same values, nothing differs after the carrying over and the edits
  // count as done. Faulty input counts as left, so that unfinished typing is not lost.
  return changeOf(carried) !== undefined || !faultsOf(carried).isFine;
}
