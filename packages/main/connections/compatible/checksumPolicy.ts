import type { ChecksumPolicy } from '@corvane/bridge/connections/compatibleEndpoints.ts';

/** Many compatible servers refuse the checksums that the S3 client adds by default. */
export const COMPATIBLE_CHECKSUM_POLICY: ChecksumPolicy = Object.freeze({
  requestChecksumCalculation: 'WHEN_REQUIRED',
  responseChecksumValidation: 'WHEN_REQUIRED',
  legacyContentMd5: true,
});
