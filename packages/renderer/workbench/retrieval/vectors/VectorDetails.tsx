/*
 * Reads one vector of an index by its key and shows its numbers, its metadata and its source, or
 * in their place a form that changes it. SettingReading stands between the request and the view,
 * and calls its child with the data once there is some. The only state held here is isChanging: a
 * button in VectorChanges sets it, and saving or cancelling clears it. A deletion is confirmed,
 * then sent, and only then told to the parent, which has to choose what shows next.
 */
import type { IndexAddress, StoredVector } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { SettingReading, useSettingChange } from '../../../bucket-settings/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { askToConfirm, Button, CopyButton, ExactName, PageState } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../useReadOnlyProfileGuard.ts';
import { Metadata } from './Metadata.tsx';
import { type PreviewSource, SourcePreview } from './SourcePreview.tsx';
import { useDeleteVector, useVector } from './useVectors.ts';
import { VectorForm } from './VectorForm.tsx';

interface Props {
  index: IndexAddress;
  vectorKey: string;
  onPreview: PreviewSource;
  onDeleted: () => void;
}

/** One vector: its numbers, its metadata, and the way to the object that it was made of. */
export function VectorDetails({ index, vectorKey, onPreview, onDeleted }: Props) {
  const [isChanging, setChanging] = useState(false);
  return (
    <SettingReading
      reading={useVector(index, vectorKey)}
      what="vector"
      permission="s3vectors:GetVectors"
      loadingText="Loading the vector"
    >
      {({ vector }) => {
        // A reading can succeed and still hold no vector, since the key may have been typed into
        // the lookup of the list. That is an empty result and not a failure, so it is answered
        // here.
        if (!vector)
          return (
            <PageState
              variant="empty"
              title="The index has no such vector"
              description="Keys are compared as a whole, with their capital letters."
            />
          );
        // The form is mounted only while the vector is changed, so each opening begins with the
        // vector as it was last read. The length comes from the vector itself: one with 1024
        // numbers has to keep 1024, and the index need not be asked.
        if (isChanging)
          return (
            <VectorForm
              index={index}
              dimension={vector.values.length}
              vector={vector}
              onSaved={() => setChanging(false)}
              onCancel={() => setChanging(false)}
            />
          );
        return (
          <div className="grid min-w-0 content-start gap-3">
            <ExactName name={vector.key} className="wrap-anywhere font-medium" />
            <VectorValues values={vector.values} />
            <Metadata metadata={vector.metadata} className="max-h-64" />
            <SourcePreview metadata={vector.metadata} onPreview={onPreview} />
            <VectorChanges
              index={index}
              vector={vector}
              onChange={() => setChanging(true)}
              onDeleted={onDeleted}
            />
          </div>
        );
      }}
    </SettingReading>
  );
}

/** How many of a vector's numbers show. Nobody reads the others, but they can be copied. */
const shownValues = 8;

/**
 * Shows the start of the values but copies them all as a JSON array, the same text that VectorForm
 * puts in its own field. Of 1024 values, eight show with an ellipsis after them; of eight or
 * fewer, all show without one.
 */
function VectorValues({ values }: { values: readonly number[] }) {
  return (
    <div>
      <div className="flex items-center gap-1 text-muted text-xs">
        {formatCount(values.length)} values
        <CopyButton
          label="Copy the values"
          text={JSON.stringify(values)}
          message="They can be pasted into the similarity search."
        />
      </div>
      <p className="select-text font-mono text-code">
        {values.slice(0, shownValues).join(', ')}
        {values.length > shownValues && ', …'}
      </p>
    </div>
  );
}

interface ChangesProps {
  index: IndexAddress;
  vector: StoredVector;
  onChange: () => void;
  onDeleted: () => void;
}

function VectorChanges({ index, vector, onChange, onDeleted }: ChangesProps) {
  // A missing mark counts as false. With it set, only changing is blocked, because the form writes
  // the metadata out as JavaScript numbers: 9007199254740993 would come back as 9007199254740992.
  // Deleting sends just the key, so it stays possible.
  const { key, hasLongNumbers = false } = vector;
  const isReadOnly = useReadOnlyProfileGuard();
  const remove = useDeleteVector();
  const deleting = useSettingChange(
    async () => {
      const question = {
        title: 'Delete this vector?',
        message: `${key} is gone from the index for good.`,
        confirmLabel: 'Delete',
      };
      // A refusal ends the run before anything is sent, so the vector stays and the parent hears
      // nothing.
      if (!(await askToConfirm(question))) return undefined;
      // The order matters: if the request fails, the line after it is not reached, and the vector
      // stays selected with its failure.
      await remove({ ...index, key });
      onDeleted();
      return { title: 'Deleted', message: 'The index can take a moment to show it' };
    },
    { permission: 's3vectors:DeleteVectors' },
  );
  return (
    <div className="grid gap-1">
      <div className="flex gap-2">
        <Button variant="outline" size="sm" disabled={isReadOnly || hasLongNumbers} onClick={onChange}>
          Change…
        </Button>
        <Button
          variant="outline"
          size="sm"
          disabled={isReadOnly}
          loading={deleting.isPending}
          onClick={deleting.run}
        >
          Delete…
        </Button>
      </div>
      {hasLongNumbers && (
        <p className="text-muted text-xs">
          Its metadata has a number with more digits than can be changed here without losing some.
        </p>
      )}
    </div>
  );
}
