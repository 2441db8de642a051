import { type PartLimits, s3PartLimits } from '../../s3/copying/copyParts.ts';

/** Moves copy in larger parts than other copies: each part is a request that is paid for. */
export const folderMovePartLimits: PartLimits = {
  ...s3PartLimits,
  smallest: 512 * 1024 ** 2,
  mostParts: 9500,
};

/** How many objects are taken up between two checkpoints. */
export const RUN_PAGE_SIZE = 500;
