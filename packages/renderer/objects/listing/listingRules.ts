import { obstacleOf } from '../../requests/index.ts';

/** A listing that was read this many milliseconds ago is read again when its folder opens; it shows meanwhile. */
export const LISTING_FRESH_MS = 10_000;

/** Whether a failed listing is tried again: once, where that can help and the user has not waited long already. */
export function retryListing(failures: number, error: Error & { code?: string | undefined }): boolean {
  return failures < 1 && mayPass(error) && error.code !== 'TimeoutError';
}

/** Whether the same request may succeed later, as when the network was down. */
export function mayPass(error: Error): boolean {
  return ['busy', 'unreachable', 'unknown'].includes(obstacleOf(error));
}
