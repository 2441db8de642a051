import type { RestoreRequest } from '@aws-sdk/client-s3';
import type { RestoreChoice, RestoreMode } from '@corvane/bridge/bucket-settings/archive.ts';
import { requireInput } from '../../requests/inputs.ts';

export interface CheckedChoice extends RestoreChoice {
  restoreMode: RestoreMode;
}

const tiers: unknown[] = ['Standard', 'Bulk', 'Expedited'];
/** So that a slip of the finger keeps no copy for years. */
const longest = 365;

/** What the window has chosen, or a failure that says what is wrong with it. `got` is said of a wrong tier. */
export function checkChoice({ tier, restoreMode, days = 0 }: RestoreChoice, got = ''): CheckedChoice {
  const code = 'ValidationError';
  requireInput(tiers.includes(tier), `tier must be one of Standard | Bulk | Expedited${got}`, code);
  if (restoreMode === 'intelligent-tiering') {
    requireInput(
      tier !== 'Expedited',
      'Expedited tier is not supported for Intelligent-Tiering archive restores; use Standard or Bulk.',
      code,
    );
    return { tier, restoreMode };
  }
  const isInRange = Number.isInteger(days) && days >= 1 && days <= longest;
  requireInput(isInRange, `days must be a finite integer between 1 and ${longest}`, code);
  return { tier, restoreMode: 'glacier', days };
}

/** A checked choice as S3 takes it, which refuses days with Intelligent-Tiering. */
export function toRestoreRequest({ tier, days }: CheckedChoice): RestoreRequest {
  return { GlacierJobParameters: { Tier: tier }, ...(days && { Days: days }) };
}
