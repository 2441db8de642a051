import { sendWindowEvent } from '../window/index.ts';

/** Opens the report of storage that costs money for nothing: of one bucket, or of the whole account. */
export function openMoneyLeaks(
  bucket?: string,
  options: {
    /** Starts its scan at once, with the review of what that costs. */
    startWithReview?: boolean;
  } = {},
): void {
  sendWindowEvent('mirelo:open-money-leaks', {
    ...(bucket !== undefined && { bucket }),
    ...(options.startWithReview === true && { startWithReview: true }),
  });
}
