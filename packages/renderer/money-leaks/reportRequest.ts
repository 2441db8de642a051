/** What the report was opened for. */
export interface ReportRequest {
  token: number;
  /** The whole account without one. */
  bucket: string | undefined;
  /** Scans at once, with the review of what that costs. */
  startWithReview: boolean;
}
