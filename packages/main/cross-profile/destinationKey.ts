import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';

type Places = Pick<CrossProfileTransferJob, 'source' | 'destination'>;

/** Where an object goes: the destination's prefix takes the place of the source's. */
export function destinationKey(
  {
    id,
    firstJobId = id,
    options,
    ...places
  }: Places & Pick<CrossProfileTransferJob, 'id' | 'firstJobId' | 'options'>,
  key: string,
): string {
  const plain = plainDestinationKey(places, key);
  return options.conflictPolicy === 'keep-both' ? withSuffix(plain, `-${firstJobId.slice(-8)}`) : plain;
}

/** The same without what tells objects apart that are to be kept both. */
export function plainDestinationKey({ source, destination }: Places, key: string): string {
  const { prefix = '' } = source;
  const relative = key.startsWith(prefix) ? key.slice(prefix.length) : key;
  return destination.objectKey ?? (destination.prefix ?? '') + relative;
}

/** The name after it, for a copy whose own one is taken. */
export const numberedKey = (key: string, number: number): string => withSuffix(key, `-${number}`);

/** Puts it before the extension, if there is one. */
function withSuffix(key: string, suffix: string): string {
  const dot = key.lastIndexOf('.');
  const end = dot > key.lastIndexOf('/') ? dot : key.length;
  return key.slice(0, end) + suffix + key.slice(end);
}
