import { messageOf } from '../../errors/messageOf.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { createFolderMarker as writeMarker } from '../../transfers/index.ts';
import { keyOf, type RunScope, type StepControl, type Synced } from './step.ts';

/** Tells the marker of an empty local folder from those that others have made. */
const markerNote = 'mirelo-folder-marker';

/** Makes the profile's prefix visible in the bucket. It fails no run. */
export async function createPrefixMarker({ client, profile }: RunScope): Promise<void> {
  if (!profile.s3Prefix) return;
  const s3Key = `${profile.s3Prefix}/`;
  try {
    await writeMarker(client, { bucketName: profile.bucketName, s3Key });
  } catch (error) {
    console.warn(`[folderSyncEngine] Failed to create folder marker "${s3Key}": ${messageOf(error)}`);
  }
}

/** Keeps an empty folder as an empty object. */
export async function createFolderMarker(
  scope: RunScope,
  relPath: string,
  { signal }: StepControl,
): Promise<Synced> {
  signal.throwIfAborted();
  const isWritten = await writeMarker(scope.client, {
    bucketName: scope.profile.bucketName,
    s3Key: keyOf(scope, relPath),
    metadata: { [markerNote]: 'true' },
  });
  return { kind: 'synced', eTag: undefined, isWritten };
}

/** Whether a sync has made the object for an empty folder, and nobody has put anything into it. */
export function isFolderMarker({ ContentLength, Metadata }: ObjectHead): boolean {
  return ContentLength === 0 && Metadata?.[markerNote] === 'true';
}
