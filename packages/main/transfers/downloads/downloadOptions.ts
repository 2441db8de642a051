import type { Readable } from 'node:stream';
import type { S3ClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes } from '@aws-sdk/client-s3';
import type { Command, HttpHandlerOptions } from '@smithy/types';
import type { Patience } from '../../async/transientRetry.ts';
import type { NetworkOptions } from '../../connections/index.ts';
import type { PartialFileEvents } from './partialFile.ts';

/** The revision of an object that is wanted, and where it goes. */
export interface DownloadTarget {
  bucket: string;
  key: string;
  /** Of a past version. */
  versionId?: string | undefined;
  /** In bytes. The file is as long in the end. */
  size: number;
  /** As S3 names the revision, with the quotes. When it is given, no other one is received. */
  eTag?: string | undefined;
  /** The ETag is known not to be the MD5 of the content. Otherwise the storage's answer tells. */
  isETagNoMd5?: boolean | undefined;
  finalPath: string;
  /** The `fileMark` of what it may replace; of what is there when the download begins unless given. */
  replaced?: string | undefined;
  /** Who may do what with the file from its first byte on; what is usual on this computer unless given. */
  mode?: number | undefined;
  /** Whether the file must outlast a power cut. One that takes the place of another file always does. */
  isLasting?: boolean | undefined;
}

/** Sends a command as an S3 client does. */
export type S3Sender = <Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  command: Command<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>,
  options?: HttpHandlerOptions,
) => Promise<Output>;

/** `onOffline` hears that the download waits for the network. */
export interface DownloadOptions extends Patience, PartialFileEvents {
  send: S3Sender;
  /** What holds for the connections of that client, as `networkOptionsSnapshot` answers it. */
  networkOptions: NetworkOptions | undefined;
  /** Bytes pass through this on their way, such as to slow them down. They come over one connection then. */
  transformBody?: ((body: Readable) => Readable) | undefined;
  /** Hears at once how much an earlier download has left. `onBytes` does not count that. */
  onResume?: ((offset: number) => void) | undefined;
}

export interface DownloadResult {
  bytes: number;
  /** What the file was compared by. */
  verification: 'md5' | 'size';
  /** What users and programs have noted about the object; nothing when all of it was there before. */
  metadata?: Record<string, string> | undefined;
  /** What an earlier download had left. */
  resumedFromOffset: number;
  attempts: number;
}
