import { bareETag, isSameETag } from '../../s3/eTags.ts';
import type { MovedObject } from '../../s3/places/movedObject.ts';
import type { EditedObject } from './editedObject.ts';

/** Has the saves of an open file go to where its object has moved, also the last one if that came too late to move along. */
export function followMove(edit: EditedObject, { from, to }: MovedObject): void {
  const { record } = edit;
  // It may have been saved as a copy since.
  if (record.bucket !== from.bucketName || record.key !== from.key) return;
  const { conflict, status } = record;
  const isMissed = conflict?.remoteEtag === null;
  const isOvertaken = record.replacedEtag !== undefined && isSameETag(record.replacedEtag, from.eTag);
  const isKnown = isOvertaken || isSameETag(record.etag, from.eTag);
  edit.note(
    {
      ...{ bucket: to.bucketName, key: to.key, region: edit.services.clients.regionOf(to.bucketName) },
      // Otherwise somebody else has changed the object before: the next save asks about that.
      ...(isKnown && { etag: bareETag(to.eTag), versionId: to.versionId, replacedEtag: undefined }),
      ...(isMissed && { conflict: undefined, status: status === 'conflict' ? 'watching' : status }),
      ...(conflict?.remoteEtag &&
        isSameETag(conflict.remoteEtag, from.eTag) && {
          conflict: { ...conflict, remoteEtag: bareETag(to.eTag) },
        }),
      ...(isOvertaken && { pendingChange: true, synced: undefined }),
    },
    'moved',
  );
}
