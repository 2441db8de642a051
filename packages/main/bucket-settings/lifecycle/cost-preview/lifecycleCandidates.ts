/** Which of a bucket's objects a rule would act on. */
export interface LifecycleCandidateQuery {
  bucket: string;
  prefix: string;
  /** In bytes, which the size is above or below. */
  objectSizeGreaterThan?: number | undefined;
  objectSizeLessThan?: number | undefined;
  /** Objects in these are left out. One without a class is in STANDARD. */
  exceptStorageClasses: readonly string[];
  olderThanDays: number;
  versions: 'current' | 'noncurrent';
}

export interface LifecycleCandidateAggregate {
  objectCount: number;
  bytes: number;
  /** The sum of sizes where each counts as 40 KiB at least. */
  billedBytes40K: number;
  /** The sum of sizes where each counts as 128 KiB at least. */
  billedBytes128K: number;
  byStorageClass: readonly { storageClass: string; objectCount: number; bytes: number }[];
}

/** Counts objects, without listing them. */
export interface LifecycleCandidates {
  /** Why it cannot count these, for the user; nothing when it can. */
  findGap(query: LifecycleCandidateQuery): string | undefined;
  aggregate(query: LifecycleCandidateQuery): Promise<LifecycleCandidateAggregate>;
}

/** What the local index knows of a bucket. */
export interface LifecycleIndex {
  inventory: {
    /** The moment that it describes, in milliseconds since 1970. */
    completedAt?: number | undefined;
    objectCount?: number | undefined;
    totalBytes?: number | undefined;
  };
  provider: LifecycleCandidates;
}
