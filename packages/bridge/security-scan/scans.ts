export interface PiiScanOptions {
  maxObjects: number;
  /** How much is read of each object, from its start. */
  sampleBytesPerObject: number;
  /** Larger ones are not read. */
  maxObjectSizeBytes: number;
  prefix: string;
  /** Asks each object who else may read it. */
  checkObjectAcls: boolean;
  /** Looks for e-mail addresses, phone numbers and IP addresses, too. */
  includeLowSeverity: boolean;
  /** Fails rather than to leave anything out. */
  requireCompleteScan?: boolean | undefined;
}

/** What the rights of single objects were found to be: not needed where the bucket has switched them off. */
export type ObjectAclChecks = 'checked' | 'skipped-acls-disabled' | 'incomplete';

export interface ObjectAclCheckCounts {
  checked: number;
  notSupported: number;
  failed: number;
}

/** What became of the objects' content. Each object counts once. */
export interface ContentCoverage {
  contentScanned: number;
  skippedBinary: number;
  skippedType: number;
  skippedOversize: number;
  empty: number;
  unreadable: number;
  /** Deleted since they were listed. */
  gone: number;
}

/** What is kept with a scan: how it was to look, and how far it could. */
export interface PiiScanRecord extends PiiScanOptions {
  objectAclChecks?: ObjectAclChecks | undefined;
  objectAclCheckCounts?: ObjectAclCheckCounts | undefined;
  contentCoverage?: ContentCoverage | undefined;
  /** What the server does not know of the bucket's own settings. */
  notChecked?: string[] | undefined;
  /** There are more objects than it was to look at. */
  hasMoreObjects?: true | undefined;
  /** The code of the scan's error. */
  errorCode?: string | undefined;
}

export interface PiiScan {
  id: string;
  bucket: string;
  region: string;
  /** In milliseconds since 1970, as all times here. */
  startedAt: number;
  completedAt?: number | undefined;
  status: 'running' | 'success' | 'failed' | 'cancelled';
  totalObjectsScanned: number;
  totalFindings: number;
  totalBytesSampled: number;
  /** A `PiiScanRecord` as JSON. */
  optionsJson?: string | undefined;
  error?: string | undefined;
}

export interface PiiProgressEvent {
  runId: string;
  bucket: string;
  phase: 'starting' | 'bucket_access' | 'listing' | 'sampling' | 'waiting' | 'done' | 'cancelled' | 'error';
  message?: string | undefined;
  objectsTotal?: number | undefined;
  objectsScanned?: number | undefined;
  findings?: number | undefined;
  bytesSampled?: number | undefined;
  currentKey?: string | undefined;
  error?: string | undefined;
}
