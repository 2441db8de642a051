import { LARGEST_SINGLE_COPY } from '@corvane/bridge/bucket-settings/objectMetadata.ts';

export interface PartLimits {
  /** An object of this size or larger is copied in parts. */
  singleCopyLimit: number;
  /** Of a part, in bytes. */
  smallest: number;
  mostParts: number;
}

export const s3PartLimits: PartLimits = {
  singleCopyLimit: LARGEST_SINGLE_COPY,
  smallest: 100 * 1024 ** 2,
  mostParts: 10_000,
};

/** How many parts an object is copied in, and how many bytes each but the last one has. */
export function planCopyParts(
  size: number,
  { smallest, mostParts }: PartLimits = s3PartLimits,
): { partSize: number; partCount: number } {
  const partSize = Math.max(smallest, Math.ceil(size / mostParts));
  return { partSize, partCount: Math.ceil(size / partSize) };
}

/** The ranges of bytes in which an object is copied, in order. */
export function partRanges(size: number, limits?: PartLimits): string[] {
  const { partSize, partCount } = planCopyParts(size, limits);
  return Array.from({ length: partCount }, (_, index) => {
    const start = index * partSize;
    return `bytes=${start}-${Math.min(start + partSize, size) - 1}`;
  });
}
