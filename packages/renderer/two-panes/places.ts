import type { PaneLocation, Side, TwoPanes } from './paneState.ts';

/** As in "s3://photos/2026/", or the folder's path. */
export function addressOf({ kind, bucket, prefix, localPath }: PaneLocation): string {
  return kind === 's3' ? `s3://${bucket}/${prefix}` : localPath;
}

/** Both panes show the same place. */
export function isOnePlace({ left, right }: Pick<TwoPanes, Side>): boolean {
  return addressOf(left) === addressOf(right);
}

export const otherSide = { left: 'right', right: 'left' } as const satisfies Record<Side, Side>;
