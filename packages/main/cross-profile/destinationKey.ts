import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';

/** Where an object goes: the destination's prefix takes the place of the source's. */
export function destinationKey(
  {
    id,
    firstJobId = id,
    source,
    destination,
    options,
  }: Pick<CrossProfileTransferJob, 'id' | 'firstJobId' | 'source' | 'destination' | 'options'>,
  key: string,
): string {
  const { prefix = '' } = source;
  const relative = key.startsWith(prefix) ? key.slice(prefix.length) : key;
  const plain = destination.objectKey ?? (destination.prefix ?? '') + relative;
  return options.conflictPolicy === 'keep-both' ? withSuffix(plain, `-${firstJobId.slice(-8)}`) : plain;
}

/** Puts it before the extension, if there is one. */
function withSuffix(key: string, suffix: string): string {
  const dot = key.lastIndexOf('.');
  const end = dot > key.lastIndexOf('/') ? dot : key.length;
  return key.slice(0, end) + suffix + key.slice(end);
}
