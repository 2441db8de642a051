/** S3's limit for an upload in parts. */
export const mostParts = 10_000;

const MiB = 1024 ** 2;
const GiB = 1024 ** 3;

/** What one upload may hold in memory. */
const UPLOAD_MEMORY_CAP = 512 * MiB;

const tiers = [
  { upTo: 100 * MiB, partSize: 5 * MiB, queueSize: 4 },
  { upTo: GiB, partSize: 8 * MiB, queueSize: 6 },
  { upTo: 5 * GiB, partSize: 16 * MiB, queueSize: 8 },
  { upTo: 50 * GiB, partSize: 32 * MiB, queueSize: 8 },
];
const largest = { partSize: 64 * MiB, queueSize: 8 };

/** How large the parts of a file are, and how many are under way at once. */
export function determineUploadConcurrency(fileSize: number): { partSize: number; queueSize: number } {
  const tier = tiers.find(({ upTo }) => fileSize <= upTo) ?? largest;
  const partSize = Math.max(tier.partSize, Math.ceil(fileSize / mostParts));
  const fitting = Math.floor(UPLOAD_MEMORY_CAP / partSize);
  return { partSize, queueSize: Math.max(1, Math.min(tier.queueSize, fitting)) };
}
