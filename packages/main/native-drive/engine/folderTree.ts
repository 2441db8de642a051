import type { _Object as ListedObject, S3Client } from '@aws-sdk/client-s3';
import { everyPage } from '../../s3/listing/everyPage.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { inThousands } from '../../text/inThousands.ts';
import { fileItem } from '../items/fileItem.ts';
import { invisibleKeysInTree } from '../items/invisibleKeysInTree.ts';
import { fileId, nameOf, parentIdOf, relativeKeyOf } from '../items/itemIds.ts';
import { isJunkName } from '../items/names.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';

export const FOLDER_OPERATION_LIMIT = 1000;
/** In milliseconds: so much the clocks of this computer and of S3 may differ. */
const clockSkew = 15 * 60 * 1000;

/** The file manager that shows the drive. */
export const fileManagerOf = ({ services }: OpenDrive) =>
  services.platform === 'win32' ? 'Explorer' : 'Finder';

/** All objects below a folder. Fails when there are too many for the time that the operating system gives. */
export async function listTree(
  drive: OpenDrive,
  client: S3Client,
  relativePrefix: string,
): Promise<ListedObject[]> {
  const most = drive.services.limits?.folderObjects ?? FOLDER_OPERATION_LIMIT;
  const { bucketName: Bucket, key: Prefix } = drive.placeOf(relativePrefix);
  const listed: ListedObject[] = [];
  const pages = everyPage(async (ContinuationToken?: string) => {
    const MaxKeys = Math.min(1000, most + 1);
    const page = await listPage(client, { Bucket, Prefix, MaxKeys, ContinuationToken });
    return { entries: page.Contents ?? [], next: page.NextContinuationToken };
  });
  try {
    for await (const objects of pages) {
      listed.push(...objects);
      if (listed.length <= most) continue;
      throw new DriveError(
        'FOLDER_TOO_LARGE',
        `This folder has more than ${inThousands(most)} objects. Use Corvane to rename or delete it (it shows the cost first).`,
      );
    }
  } catch (error) {
    throw toDriveError(error, 'listing the folder');
  }
  return listed;
}

/** Fails when a folder holds anything that its user has not seen as it is now. */
export function requireSeen(
  drive: OpenDrive,
  relativePrefix: string,
  objects: readonly ListedObject[],
): void {
  const { prefix: drivePrefix } = drive.config;
  const place = { drivePrefix, platform: drive.services.platform };
  const keys = objects.map(({ Key = '' }) => Key);
  const [invisible, ...others] = invisibleKeysInTree(place, relativePrefix, keys);
  if (invisible) {
    const name = invisible.key.split('/').findLast(Boolean)?.slice(0, 60);
    throw new DriveError(
      'NOT_EMPTY',
      `This folder contains ${others.length + 1} item(s) that ${fileManagerOf(drive)} can't show (e.g. “${name}”: ${invisible.reason}). Nothing was deleted; use Corvane for this folder.`,
    );
  }
  for (const object of objects) {
    const { Key = '' } = object;
    const relativeKey = relativeKeyOf(drivePrefix, Key);
    const isShown = relativeKey && !Key.endsWith('/') && !isJunkName(nameOf(fileId(relativeKey)));
    const change = isShown && findChange(drive, fileId(relativeKey), object);
    if (!change) continue;
    const name = Key.slice(Key.lastIndexOf('/') + 1, Key.lastIndexOf('/') + 61);
    throw new DriveError(
      'CONFLICT',
      `“${name}” was ${change} on S3 after this folder was last shown. Nothing was deleted; look again and retry.`,
    );
  }
}

/** What has happened to a file since its folder was shown, if that was ever shown. */
function findChange(
  { folders }: OpenDrive,
  id: string,
  { Size: size, LastModified: modifiedAt, ETag: etag, StorageClass: storageClass }: ListedObject,
): 'added' | 'changed' | undefined {
  const listedAt = folders.listedAt(parentIdOf(id));
  if (listedAt === undefined) return undefined;
  const shown = folders.versionOf(id);
  const { contentVersion } = fileItem(id, { size, modifiedAt, etag, storageClass });
  if (shown) return shown.startsWith(`file|${contentVersion}|`) ? undefined : 'changed';
  return (modifiedAt?.getTime() ?? 0) > listedAt - clockSkew ? 'added' : undefined;
}
