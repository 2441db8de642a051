/** What a job of S3 Batch Operations costs: AWS's list prices in US East (N. Virginia). */
export const BATCH_OPERATIONS_PRICING = {
  /** The day on which these were last compared with AWS's page. */
  reviewedAt: '2026-10-23',
  sourceUrl: 'https://aws.amazon.com/s3/pricing/',
  perJobUsd: 0.25,
  perMillionObjectsUsd: 1,
  /** The price of copies and other writes, too. */
  putRequestPer1000Usd: 0.005,
  deleteRequestPer1000Usd: 0,
  /** For the requests alone, not for the time that the function runs. */
  lambdaRequestPerMillionUsd: 0.2,
} as const;
