import { numberWithin } from '../../inputs.ts';

const within = numberWithin(1, 100_000, Math.trunc);

/** How many objects or files of one side are looked at. */
export const limitOf = (maxObjects: unknown) => within(maxObjects, 10_000);
