import { folderOf } from '../../window/index.ts';

/** The longest name that a bucket can have. */
const LONGEST_BUCKET_NAME = 63;

/**
 * Names for what a program makes, so that it takes the place of nothing that is there. The mark is one that nobody else has
 * used.
 */
export function freshNames(mark: string) {
  return {
    /** In the folder of the key. */
    upload: (key: string) => `${folderOf(key)}file-to-upload-${mark}`,
    /** Beside the object, with the same ending. */
    copy(key: string): string {
      const folder = folderOf(key);
      const [, stem, ending] = /^(.+?)(\.[^.]*)?$/s.exec(key.slice(folder.length)) ?? ['', '', ''];
      return `${folder}${stem}-copy-${mark}${ending ?? ''}`;
    },
    bucket(name: string): string {
      const start = name.slice(0, LONGEST_BUCKET_NAME - mark.length - 1);
      return `${start.replace(/[.-]+$/, '')}-${mark}`;
    },
  };
}
