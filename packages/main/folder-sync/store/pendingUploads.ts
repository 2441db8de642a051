import { readNewest, replaceWithBackup } from '../../disk/generations.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** A multipart upload that has begun and not ended. It is stored: fields keep their names. */
export interface PendingUploadEntry {
  profileId: string;
  relPath: string;
  uploadId: string;
  bucket: string;
  s3Key: string;
  region: string;
  totalBytes: number;
  /** ISO text. */
  createdAt: string;
  partSize?: number | undefined;
  sha256?: string | undefined;
  completionToken?: string | undefined;
  md5?: string | undefined;
  sourceMtimeMs?: number | undefined;
  contentType?: string | undefined;
  expectedRemoteEtag?: string | undefined;
  expectedRemoteAbsent?: boolean | undefined;
  /** The server that has the upload's parts: an origin, or "aws". Earlier versions did not note it. */
  endpoint?: string | undefined;
  /** Whose keys send the parts, as profiles name it. Earlier versions did not note it. */
  accountIdentifier?: string | undefined;
}

/**
 * The journal of uploads in parts, at most one for each file. A change is seen once it is on the disk, when its call returns; one
 * that fails has changed nothing.
 */
export class PendingUploads {
  readonly #path: string;
  #entries: ReadonlyMap<string, PendingUploadEntry> | undefined;
  /** The end of the last change: each begins with what the one before has left. */
  #changed: Promise<unknown> = Promise.resolve();

  constructor(path: string) {
    this.#path = path;
  }

  addPendingUpload(entry: PendingUploadEntry): Promise<void> {
    return this.#change((entries) => entries.set(keyOf(entry), entry));
  }

  removePendingUpload(profileId: string, relPath: string): Promise<void> {
    return this.#change((entries) => entries.delete(keyOf({ profileId, relPath })));
  }

  getPendingUpload(profileId: string, relPath: string): PendingUploadEntry | undefined {
    return this.#all.get(keyOf({ profileId, relPath }));
  }

  getPendingUploads(profileId?: string): PendingUploadEntry[] {
    const all = [...this.#all.values()];
    return profileId ? all.filter((entry) => entry.profileId === profileId) : all;
  }

  get #all(): ReadonlyMap<string, PendingUploadEntry> {
    this.#entries ??= new Map(
      readNewest(this.#path, readEntries, 'pendingUploads')?.map((entry) => [keyOf(entry), entry]),
    );
    return this.#entries;
  }

  /** `edit` answers whether there is anything to write. */
  #change(edit: (entries: Map<string, PendingUploadEntry>) => unknown): Promise<void> {
    const change = this.#changed.then(async () => {
      const entries = new Map(this.#all);
      if (!edit(entries)) return;
      await replaceWithBackup(this.#path, JSON.stringify(Object.fromEntries(entries), null, 2));
      this.#entries = entries;
    });
    this.#changed = change.catch(() => {});
    return change;
  }
}

/** The lengths keep pairs apart whose texts join to the same one. */
function keyOf({ profileId, relPath }: Pick<PendingUploadEntry, 'profileId' | 'relPath'>): string {
  return `${profileId.length}:${profileId}${relPath.length}:${relPath}`;
}

/** The entries that a stored text holds, without those that are damaged. Fails when nothing of it is left. */
function readEntries(text: string): PendingUploadEntry[] {
  const root: unknown = JSON.parse(text);
  if (!isRecord(root)) throw new Error('The file holds no entries.');
  const all = Object.entries(root);
  const valid = all.flatMap(([key, entry]) => {
    if (isEntry(entry)) return [entry];
    console.warn(`[pendingUploads] Ignoring invalid entry: ${key}`);
    return [];
  });
  if (all.length > 0 && valid.length === 0) throw new Error('The file holds no valid entry.');
  return valid;
}

const texts = ['profileId', 'relPath', 'uploadId', 'bucket', 's3Key', 'region', 'createdAt'] as const;

function isEntry(entry: unknown): entry is PendingUploadEntry {
  if (!isRecord(entry)) return false;
  const { totalBytes, partSize, sha256, completionToken } = entry;
  return (
    texts.every((field) => typeof entry[field] === 'string') &&
    typeof totalBytes === 'number' &&
    (partSize === undefined || (Number.isSafeInteger(partSize) && Number(partSize) > 0)) &&
    (sha256 === undefined || /^[\da-f]{64}$/i.test(String(sha256))) &&
    (completionToken === undefined || typeof completionToken === 'string')
  );
}
