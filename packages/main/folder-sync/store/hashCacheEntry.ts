/** A file as it was when it was last seen in step with its object. It is stored: fields keep their names. */
export interface HashCacheEntry {
  size: number;
  mtimeMs: number;
  /** `FOLDER_MARKER_MD5` for an empty folder, whose path ends in a slash and whose size and time are 0. */
  md5: string;
  /** The ETag of the object, where it is known. */
  eTag?: string | undefined;
  /** When the file was changed, be it only its name, its rights or its time. */
  ctimeMs?: number | undefined;
}

export const FOLDER_MARKER_MD5 = '__mirelo_folder_marker__';
