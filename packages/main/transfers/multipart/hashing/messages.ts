/** A file to read from its start, and which digests are wanted. */
export interface Reading {
  /** The file's number, which all threads of the process share: it stays open until the reading has ended. */
  fd: number;
  /** In bytes. */
  length: number;
  /** SHA-256 is taken unless this is false: it takes a third of the time that MD5 needs. */
  sha256?: boolean | undefined;
  md5?: boolean | undefined;
  /** When this is given, the CRC32 of each part of so many bytes is taken, too. */
  partSize?: number | undefined;
  /** Bytes from the file's start that may be read already; all when left out. */
  upTo?: number | undefined;
}

export interface Digests {
  /** Less than was asked for when the file has become shorter. */
  length: number;
  /** In hexadecimal digits, like MD5; empty when it was not wanted. */
  sha256: string;
  md5?: string | undefined;
  crc32?: number[] | undefined;
}

export type ToHashThread =
  | { type: 'read'; id: number; reading: Reading }
  | { type: 'proceed'; id: number; upTo: number }
  | { type: 'stop'; id: number };

/** Ends every reading, once. An error's code is lost on the way between threads unless it goes by itself. */
export type FromHashThread = { id: number; digests: Digests } | { id: number; error: Error; code?: string };
