import { transferObject } from '../object/transferObject.ts';
import { dropUploads } from '../object/uploads.ts';
import { preflight } from '../preflight/preflight.ts';

/** The parts of a job that tests may replace. */
export const transferWork = { preflight, transferObject, dropUploads };

export type TransferWork = typeof transferWork;
