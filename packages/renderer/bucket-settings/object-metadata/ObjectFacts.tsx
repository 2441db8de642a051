/*
 * Lays out the facts of one reading as rows, without state or requests of its own. An object
 * without a storage class is shown as STANDARD, because S3 leaves that header out for the standard
 * class, and one without encryption as None.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Badge, PropertyRow } from '../../ui/index.ts';

/** What cannot be changed of an object. */
export function ObjectFacts({ found }: { found: ObjectMetadata }) {
  // Of these, `versionId` decides whether its row exists at all. A missing `lastModified` skips
  // the formatting, so that `formatDateTime` is not called with undefined.
  const { contentLength, lastModified, eTag, storageClass, serverSideEncryption, versionId } = found;
  return (
    <div className="grid grid-cols-2 gap-x-4 rounded-md border border-line bg-canvas px-3 py-1.5 sm:grid-cols-[repeat(4,auto)]">
      <PropertyRow multiline label="Size" value={formatObjectSize(contentLength)} />
      <PropertyRow multiline label="Last Modified" value={lastModified && formatDateTime(lastModified)} />
      <PropertyRow
        multiline
        label="Storage Class"
        value={<Badge variant="outline">{storageClass ?? 'STANDARD'}</Badge>}
      />
      <PropertyRow multiline label="Encryption" value={serverSideEncryption ?? 'None'} />
      <div className="col-span-2">
        <PropertyRow multiline mono label="ETag" value={eTag} />
      </div>
      {versionId && (
        <div className="col-span-2">
          <PropertyRow multiline mono label="Version ID" value={versionId} />
        </div>
      )}
    </div>
  );
}
