/** Somebody who moves files between this computer and a bucket. Each answer is the time taken, in milliseconds. */
export interface TransferClient {
  name: string;
  uploadFile(file: string, key: string): Promise<number>;
  downloadFile(key: string, file: string): Promise<number>;
  /** Uploads all files of a folder below a prefix, which ends in "/". */
  uploadFolder(folder: string, prefix: string): Promise<number>;
  /** Downloads all objects below a prefix, which ends in "/", into an empty folder. */
  downloadFolder(prefix: string, folder: string): Promise<number>;
}
