import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';

/** An upload that reads an address of the web. */
export interface UrlTransfer {
  bucketName: string;
  s3Key: string;
  url: string;
  profileName?: string | undefined;
  region?: string | undefined;
}

/** The address as it may be stored and shown: without a user name and a password. */
export function withoutUserInformation(address: string): string {
  const url = URL.parse(address);
  if (!url?.username && !url?.password) return address;
  url.username = '';
  url.password = '';
  return url.href;
}

/** Whether a row of the history tells of this upload. */
export function isOfUrl(row: TransferJournalEntry, upload: UrlTransfer): boolean {
  return (
    row.direction === 'upload' &&
    row.bucket === upload.bucketName &&
    row.key === upload.s3Key &&
    row.localPath === withoutUserInformation(upload.url) &&
    (row.profileName ?? undefined) === upload.profileName &&
    row.region === upload.region
  );
}
