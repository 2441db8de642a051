/** What it costs to upload files to S3 Standard and to keep them there, in US dollars. */
export interface UploadCostEstimate {
  region: string;
  bytes: number;
  fileCount: number;
  storageMonthlyUsd: number;
  putRequestsUsd: number;
  /** What is paid once. */
  totalUpfrontUsd: number;
  storagePricePerGbMonth: number;
  disclaimer: string;
}
