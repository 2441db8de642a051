import { createHmac } from 'node:crypto';

/** What is kept in place of a word: without the search key nobody can tell which one it was. */
export function hashWord(word: string, searchKey: Uint8Array): Buffer {
  return createHmac('sha256', searchKey).update(word).digest();
}

/** Tells search keys apart without telling them. The empty text is no word. */
export function nameOfKey(searchKey: Uint8Array): string {
  return hashWord('', searchKey).toString('hex', 0, 8);
}
