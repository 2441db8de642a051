/*
 * Compares the edits with the newest reading and words a warning from it. The list of clashes is
 * left out when the user's changes would overrule nothing, and a value that is gone by now reads
 * as “none”.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { InlineNotice } from '../../ui/index.ts';
import { type MetadataEdits, overruled } from './metadataForm.ts';

/** Tells that somebody else has written the object while it was edited, and what the user's changes would undo. */
export function ReplacedNotice({ edits, now }: { edits: MetadataEdits; now: ObjectMetadata }) {
  const lost = overruled(edits, now);
  // Chooses the wording only. From ETag "1" to "2" the object counts as replaced; with the same
  // ETag and a later date, just its metadata counts as changed.
  const isNewContent = edits.found.eTag !== now.eTag;
  return (
    <InlineNotice
      variant="warning"
      role="alert"
      title={
        isNewContent
          ? 'The object was replaced while you were editing'
          : 'The object’s metadata was changed while you were editing'
      }
    >
      {isNewContent && 'The new content stays. '}
      Your changes are not saved: keep them on top of the new metadata, or discard them.
      {lost.length > 0 && (
        <>
          <div className="mt-1.5">Yours would replace what it has now:</div>
          <ul className="max-h-20 list-disc overflow-y-auto pl-4">
            {lost.map(({ key, value }) => (
              <li key={key}>
                {key}: {value ? `“${value}”` : 'none'}
              </li>
            ))}
          </ul>
        </>
      )}
    </InlineNotice>
  );
}
