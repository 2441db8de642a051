export interface PrefixMovePlanRequest {
  bucketName: string;
  /** The folder as it is listed, with the "/" at its end. */
  sourcePrefix: string;
  /** Empty for the bucket's root. */
  destinationPrefix: string;
  /** How many objects to count at most; 100,000 unless given. */
  scanCap?: number | undefined;
}

/** What a move will do, for the user to look over. The main process keeps it for 15 minutes. */
export interface PrefixMovePlan {
  id: string;
  bucketName: string;
  sourcePrefix: string;
  destinationPrefix: string;
  objectCount: number;
  totalBytes: number;
  /** Whether all objects were counted. */
  exact: boolean;
  /** What the folder holds of each storage class, that with most bytes first. */
  storageClasses: { storageClass: string; objects: number; bytes: number }[];
  /** Objects that are copied in parts. */
  largeObjects: number;
  versioning: 'Enabled' | 'Suspended' | 'Off' | 'Unknown';
  requests: PrefixMoveRequestEstimate;
  warnings: PrefixMoveWarning[];
  /** Some of the keys, as they are and as they will be. */
  sample: { from: string; to: string }[];
}

export interface PrefixMoveRequestEstimate {
  /** Priced like PUT: copies, their parts, and listings. */
  putClassRequests: number;
  /** Priced like GET: looks at objects, and reads of tags. */
  getClassRequests: number;
  deleteRequests: number;
}

export interface PrefixMoveWarning {
  id: string;
  /** A blocking warning keeps the move from being started. */
  severity: 'blocking' | 'warning' | 'info';
  message: string;
}
