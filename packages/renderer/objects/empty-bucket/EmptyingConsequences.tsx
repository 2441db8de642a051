/*
 * Words the warning shown before a bucket is emptied, from whatever is known of its contents. Each
 * part that is still unknown falls back to a general sentence, so the warning is complete from the
 * start and only grows more exact.
 */
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import type { BucketContents } from './useBucketContents.ts';

/** Says what is lost when a bucket is emptied. */
export function EmptyingConsequences({ files, versioning, versions, uploads }: BucketContents) {
  // Uploads are left out only when their count is known to be 0. Unknown uploads differ from 0 as
  // well, so they are still mentioned.
  return (
    <div className="flex flex-col gap-2">
      <p>
        We're emptying the bucket and all files will be deleted forever.
        {files && (
          <>
            {' '}
            It holds <strong className="tabular-nums">{files}</strong>.
          </>
        )}
      </p>
      {versioning ? (
        <p>
          <strong>Versioning is {versioning.toLowerCase()} on this bucket.</strong> Every stored object
          version and delete marker will also be permanently deleted{' '}
          {versions
            ? `(${pluralizeCount(versions.versions, 'version')} and ${pluralizeCount(versions.deleteMarkers, 'delete marker')})`
            : '(all versions, not only the current objects)'}
          , so previous versions cannot be restored afterwards.
        </p>
      ) : (
        <p>Any stored object versions and delete markers are permanently deleted too.</p>
      )}
      {uploads?.count !== 0 && <p>{describeUploads(uploads)}</p>}
      <p>
        This action <strong>cannot be undone</strong>.
      </p>
    </div>
  );
}

function describeUploads(uploads: BucketContents['uploads']): string {
  if (!uploads) return 'Any incomplete multipart uploads are aborted too, and their uploaded parts deleted.';
  const { count, more } = uploads;
  // When there are more than were counted, the number is a lower bound: 1000 reads “1,000+
  // incomplete multipart uploads”, while an exact 1 takes the singular.
  const which = more
    ? `${formatCount(count)}+ incomplete multipart uploads`
    : pluralizeCount(count, 'incomplete multipart upload');
  return `${which} will be aborted too, and their uploaded parts deleted.`;
}
