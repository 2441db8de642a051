/** Where a running rclone takes orders, and the password for that. */
export interface RcloneControl {
  address: string;
  user: string;
  password: string;
}

/** How many files a drive has on their way, as rclone tells it. */
export interface UploadState {
  queued: number;
  inProgress: number;
  errored: number;
}

/** The address that rclone announces in a line of its log, if it is that line. */
export function parseRcAddress(line: string): string | undefined {
  return /Serving remote control on http:\/\/(127\.0\.0\.1:\d+)\//.exec(line)?.[1];
}

/** Gives an order to a running rclone, and answers what it says. */
export async function callRclone(
  { address, user, password }: RcloneControl,
  method: string,
  timeLimit = 5000,
): Promise<Record<string, unknown>> {
  try {
    const response = await fetch(`http://${address}/${method}`, {
      method: 'POST',
      headers: {
        authorization: `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`,
        'content-type': 'application/json',
      },
      body: '{}',
      signal: AbortSignal.timeout(timeLimit),
    });
    const text = await response.text();
    if (!response.ok) throw new Error(`rclone ${method} failed (${response.status}): ${text.slice(0, 200)}`);
    return text ? JSON.parse(text) : {};
  } catch (error) {
    if ((error as Error).name === 'TimeoutError') throw new Error(`rclone ${method} timed out`);
    throw error;
  }
}

/** Reads the answer to `vfs/stats`. */
export function uploadStateFromStats({ diskCache }: Record<string, unknown>): UploadState {
  const { uploadsQueued, uploadsInProgress, erroredFiles } = (diskCache ?? {}) as Record<string, unknown>;
  return {
    queued: toCount(uploadsQueued),
    inProgress: toCount(uploadsInProgress),
    errored: toCount(erroredFiles),
  };
}

function toCount(value: unknown): number {
  const count = Number(value);
  return Number.isFinite(count) ? Math.max(0, count) : 0;
}
