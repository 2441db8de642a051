import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';

/** Why a transfer within one storage would run into its own output, or nothing when it does not. */
export function findOverlap({ source, destination, keys }: CrossProfileTransferRequest): string | undefined {
  if (source.bucket !== destination.bucket) return undefined;
  if (destination.objectKey !== undefined) {
    return keys?.[0] === destination.objectKey
      ? 'Source and destination object keys are identical.'
      : undefined;
  }
  const [from, to] = [source.prefix ?? '', destination.prefix ?? ''];
  if (from === to) return 'Source and destination are identical.';
  if (!keys && to.startsWith(from)) {
    return 'The destination prefix cannot be inside the source prefix; that would make a recursive transfer consume its own output.';
  }
  return undefined;
}
