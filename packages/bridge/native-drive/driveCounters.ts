/** What a drive has done since it was opened, and what its user should know. */
export interface DriveCounters {
  listRequests: number;
  getRequests: number;
  putRequests: number;
  deleteRequests: number;
  headRequests: number;
  /** In bytes. */
  bytesDownloaded: number;
  bytesUploaded: number;
  since: string;
  /** How many entries this computer cannot show, with the first of them. */
  hiddenCount: number;
  hiddenSample?: { key: string; reason: string };
  watchedFolders: number;
  /** The newest first. */
  issues: DriveIssue[];
}

/** What the operating system could not do in a drive, and does not explain itself. */
export interface DriveIssue {
  /** Such as "Save". */
  action: string;
  name: string;
  code: string;
  message: string;
  /** ISO text. */
  at: string;
}
