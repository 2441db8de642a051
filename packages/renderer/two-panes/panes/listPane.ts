import { answerOf } from '../../answers/answerOf.ts';
import type { PaneEntry, PaneLocation } from '../paneState.ts';
import { localPlace, parentOf } from '../places.ts';

/** How many entries of a bucket's folder a pane shows. */
export const PANE_LIST_MAX_KEYS = 200;

/** What a place held when it was listed. */
export interface PaneListing {
  /** Of a local folder by its real path. */
  place: PaneLocation;
  entries: PaneEntry[];
  isCut: boolean;
  /** The folder around it; none around a root, and where the window may not look. */
  parent: PaneLocation | undefined;
}

/** Lists the first entries of a bucket's folder, its folders first. */
export async function listS3Pane(place: PaneLocation): Promise<PaneListing> {
  const { bucket, prefix } = place;
  const { objects, isTruncated } = await answerOf(
    api.listObjectsForBucket({ bucketName: bucket, prefix, maxKeys: PANE_LIST_MAX_KEYS, keepsRegion: true }),
    'Failed to load objects',
  );
  const entries = objects.map(({ key, size, isFolder }) => ({
    key,
    name: relativeKeyName(key, prefix),
    size,
    isFolder,
  }));
  return { place, entries, isCut: isTruncated, parent: parentOf(place) };
}

/** Lists a folder of this computer. */
export async function listLocalPane({ localPath }: PaneLocation): Promise<PaneListing> {
  const { objects, folderPath, parentPath } = await answerOf(
    api.tier4ListLocalFolder({ folderPath: localPath }),
    'Could not open local folder',
  );
  return {
    place: localPlace(folderPath),
    entries: objects,
    isCut: false,
    parent: parentPath ? localPlace(parentPath) : undefined,
  };
}

function relativeKeyName(key: string, prefix: string): string {
  return key.slice(prefix.length).replace(/\/$/, '') || key;
}
