import type { RestoreRequest } from '@aws-sdk/client-s3';
import type { RestoreChoice, RestoreMode } from '@corvane/bridge/bucket-settings/archive.ts';
import { codedError } from '../../codedError.ts';

export interface CheckedChoice extends RestoreChoice {
  restoreMode: RestoreMode;
}

export const invalid = (message: string) => codedError('ValidationError', message);

const tiers: unknown[] = ['Standard', 'Bulk', 'Expedited'];
/** So that a slip of the finger keeps no copy for years. */
const longest = 365;

/** What the window has chosen, or a failure that says what is wrong with it. `got` is said of a wrong tier. */
export function checkChoice({ tier, restoreMode, days = 0 }: RestoreChoice, got = ''): CheckedChoice {
  if (!tiers.includes(tier)) throw invalid(`tier must be one of Standard | Bulk | Expedited${got}`);
  if (restoreMode === 'intelligent-tiering') {
    if (tier !== 'Expedited') return { tier, restoreMode };
    throw invalid(
      'Expedited tier is not supported for Intelligent-Tiering archive restores; use Standard or Bulk.',
    );
  }
  if (Number.isInteger(days) && days >= 1 && days <= longest) return { tier, restoreMode: 'glacier', days };
  throw invalid(`days must be a finite integer between 1 and ${longest}`);
}

/** The same for S3, which refuses days with Intelligent-Tiering. */
export function toRestoreRequest({ tier, days }: CheckedChoice): RestoreRequest {
  return { GlacierJobParameters: { Tier: tier }, ...(days && { Days: days }) };
}
