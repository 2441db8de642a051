import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

/** What the user fills in, with numbers as they were typed. */
export interface RetentionDraft {
  mode: RetentionMode;
  days: string;
  years: string;
}

/** What there is to change before anything was typed. */
export function draftOf({ mode, days, years }: Partial<DefaultRetention> = {}): RetentionDraft {
  return {
    mode: mode === 'COMPLIANCE' ? 'COMPLIANCE' : 'GOVERNANCE',
    days: String(days ?? ''),
    years: String(years ?? ''),
  };
}

interface Checked {
  /** Missing while there are faults. */
  retention?: DefaultRetention;
  faults: { days?: string; years?: string };
}

/** Reads what was typed. S3 counts either days or years. */
export function checkRetention({ mode, ...typed }: RetentionDraft): Checked {
  const [days, years] = [Number(typed.days), Number(typed.years)];
  const isBroken = (count: number) => !Number.isInteger(count);
  if (isBroken(days)) return { faults: { days: 'Enter a whole number' } };
  if (isBroken(years)) return { faults: { years: 'Enter a whole number' } };
  if (days > 0 && years > 0) return { faults: { years: 'Specify days or years, not both' } };
  if (days > 0) return { retention: { mode, days }, faults: {} };
  if (years > 0) return { retention: { mode, years }, faults: {} };
  return { faults: { days: 'Specify days or years' } };
}

/** As in "30 days". */
export function describePeriod({ days, years }: Omit<DefaultRetention, 'mode'>): string {
  return [days && pluralizeCount(days, 'day'), years && pluralizeCount(years, 'year')]
    .filter(Boolean)
    .join(' ');
}
