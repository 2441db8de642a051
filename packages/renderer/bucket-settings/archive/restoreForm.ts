import type {
  RestoreChoice,
  RestoreMode,
  RestoreState,
  RestoreTier,
} from '@corvane/bridge/bucket-settings/archive.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import type { ObjectListItem } from '../../window/index.ts';

/** What the user has filled in. */
export interface RestoreForm {
  tier: RestoreTier;
  /** As typed. */
  days: string;
  /** Undefined as long as it follows the objects. */
  restoreMode?: RestoreMode;
}

export const untouchedForm: RestoreForm = { tier: 'Standard', days: '7' };

/** What is asked of S3. Days are missing where it takes none, and while what was typed is no number of days. */
export type Choice = RestoreChoice & { restoreMode: RestoreMode };

/** What the form means for these objects. */
export function readForm({ tier, days, restoreMode }: RestoreForm, items: readonly ObjectListItem[]): Choice {
  if ((restoreMode ?? modeFor(items)) === 'glacier')
    return { tier, restoreMode: 'glacier', days: readDays(days) };
  return { tier: tier === 'Expedited' ? 'Standard' : tier, restoreMode: 'intelligent-tiering' };
}

/** Whether a choice can be sent. */
export function isComplete({ restoreMode, days }: Choice): boolean {
  return restoreMode === 'intelligent-tiering' || days !== undefined;
}

/** Whether a restored copy would go earlier than it would by itself: S3 counts the days anew, to the end of the last. */
export function shortensCopy({ days }: Choice, restore: RestoreState | undefined): boolean {
  if (days === undefined || restore?.state !== 'restored') return false;
  return Date.parse(restore.expiresAt) > Date.now() + (days + 1) * 24 * 3_600_000;
}

function modeFor(items: readonly ObjectListItem[]): RestoreMode {
  const areTiered = items.every(({ storageClass }) => storageClass === 'INTELLIGENT_TIERING');
  return areTiered ? 'intelligent-tiering' : 'glacier';
}

function readDays(typed: string): number | undefined {
  const days = /^\d+$/.test(typed) ? Number(typed) : 0;
  return days >= 1 && days <= 365 ? days : undefined;
}

/** Objects that S3 will refuse to restore in the chosen way. */
export interface Mismatch {
  /** What was chosen wrongly for them. */
  field: 'restoreMode' | 'tier';
  title: string;
  /** What S3 refuses, and of how many. */
  text: string;
  items: readonly ObjectListItem[];
  /** Other objects can be restored in the chosen way. */
  isPartial: boolean;
}

type Cause = Pick<Mismatch, 'field' | 'title'> & { reason: string };

const noDays: Cause = {
  field: 'restoreMode',
  title: 'Archive type',
  reason: 'Intelligent-Tiering objects don\'t take a "Days" value',
};
const needsDays: Cause = {
  field: 'restoreMode',
  title: 'Archive type',
  reason: 'GLACIER and DEEP_ARCHIVE objects need a "Days" value',
};
const notExpedited: Cause = {
  field: 'tier',
  title: 'Expedited availability',
  reason: "Expedited isn't available for DEEP_ARCHIVE objects",
};

/** What S3 will refuse of these, by the reason: as far as their storage classes tell. */
export function findMismatches(items: readonly ObjectListItem[], choice: Choice): Mismatch[] {
  const byCause = Map.groupBy(items, ({ storageClass }) => causeOf(storageClass, choice));
  return [...byCause].flatMap(([cause, refused]) => {
    if (!cause) return [];
    const { reason, ...words } = cause;
    const isPartial = refused.length < items.length;
    const share = isPartial
      ? ` for ${formatCount(refused.length)} of ${pluralizeCount(items.length, 'object')}`
      : '';
    return { ...words, text: `${reason} — the request will fail${share}.`, items: refused, isPartial };
  });
}

function causeOf(storageClass: string | undefined, { restoreMode, tier }: Choice): Cause | undefined {
  if (!storageClass) return undefined;
  const isTiered = storageClass === 'INTELLIGENT_TIERING';
  if (isTiered && restoreMode === 'glacier') return noDays;
  if (!isTiered && restoreMode === 'intelligent-tiering') return needsDays;
  return tier === 'Expedited' && storageClass === 'DEEP_ARCHIVE' ? notExpedited : undefined;
}
