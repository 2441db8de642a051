/** A file as it was when it was last seen in step with its object. It is stored: fields keep their names. */
export interface HashCacheEntry {
  size: number;
  mtimeMs: number;
  /** `FOLDER_MARKER_MD5` for an empty folder, whose path ends in a slash and whose size and time are 0. */
  md5: string;
  /** Of the object, where it is known. */
  eTag?: string | undefined;
}

export const FOLDER_MARKER_MD5 = '__mirelo_folder_marker__';

/** What is known of each profile's files, by their paths below the folder: composed (NFC), with slashes. */
export interface HashCaches {
  getHashCache(profileId: string): Map<string, HashCacheEntry>;
  getHashEntry(profileId: string, relPath: string): HashCacheEntry | undefined;
  /** In one step. A path that is in both ends deleted. */
  applyHashCacheChanges(
    profileId: string,
    upserts: Iterable<readonly [string, HashCacheEntry]>,
    deletes: Iterable<string>,
  ): void;
  clearHashCache(profileId: string): void;
  countHashEntries(profileId: string): number;
}
