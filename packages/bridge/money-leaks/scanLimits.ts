/** How many requests a scan may send to AWS unless the user says otherwise, and at most. */
export const DEFAULT_REQUEST_BUDGET = 2000;
export const MAX_REQUEST_BUDGET = 20_000;
export const MIN_REQUEST_BUDGET = 10;

/** How many buckets a scan looks at unless the user says otherwise, and at most. */
export const MONEY_LEAKS_DEFAULT_MAX_BUCKETS = 200;
export const MAX_BUCKETS = 1000;

/** What CloudWatch is asked of a bucket at most: its size in each kind of storage, and what was downloaded. */
export const MONEY_LEAKS_SIZE_METRICS_PER_BUCKET = 12;
export const MONEY_LEAKS_MAX_DOWNLOAD_FILTERS_PER_BUCKET = 5;
export const MONEY_LEAKS_MAX_METRICS_PER_BUCKET =
  MONEY_LEAKS_SIZE_METRICS_PER_BUCKET + MONEY_LEAKS_MAX_DOWNLOAD_FILTERS_PER_BUCKET;

/** How many pages are read of one answer of CloudWatch. Each bills its metrics again. */
export const MONEY_LEAKS_MAX_METRIC_PAGES = 2;
