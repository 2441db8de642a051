import type { PartLimits } from '../../s3/copying/copyParts.ts';
import type { TransferRun } from '../transferRun.ts';

const MiB = 1024 ** 2;
const parts = { smallest: 64 * MiB, mostParts: 9500 };

/** From which size on objects go in parts, and how large these are. */
const usualLimits: Record<TransferRun['route'], PartLimits> = {
  direct: { ...parts, singleCopyLimit: 5 * 1024 * MiB },
  relay: { ...parts, singleCopyLimit: 64 * MiB },
};

export function limitsOf({ limits }: TransferRun, route: TransferRun['route']): PartLimits {
  return limits ?? usualLimits[route];
}
