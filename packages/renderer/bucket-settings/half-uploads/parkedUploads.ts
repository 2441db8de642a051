import type { ParkedUpload, UploadTarget } from '@corvane/bridge/cost/multipartWaste.ts';

/** From how many days on an upload was most likely forgotten. */
export const oldAge = 7;

export type SortColumn = 'key' | 'age' | 'size' | 'cost';

export interface UploadOrder {
  column: SortColumn;
  isAscending: boolean;
}

const compare: Record<SortColumn, (one: ParkedUpload, other: ParkedUpload) => number> = {
  key: (one, other) => one.key.localeCompare(other.key),
  age: (one, other) => ageOf(one) - ageOf(other),
  size: (one, other) => (one.bytesParked ?? -1) - (other.bytesParked ?? -1),
  cost: (one, other) => (one.monthlyCostUSD ?? -1) - (other.monthlyCostUSD ?? -1),
};

export function sortUploads(
  uploads: readonly ParkedUpload[],
  { column, isAscending }: UploadOrder,
): ParkedUpload[] {
  const direction = isAscending ? 1 : -1;
  return uploads.toSorted((one, other) => direction * compare[column](one, other));
}

/** In days; nobody knows that of an unknown one. */
export function ageOf({ ageDays = -1 }: ParkedUpload): number {
  return ageDays;
}

export function idOf({ key, uploadId }: UploadTarget): string {
  return `${key}::${uploadId}`;
}

/** The whole days that were typed; nothing for all else, least of all for an emptied field. */
export function readDays(typed: string): number | undefined {
  return /^\d{1,9}$/.test(typed) ? Number(typed) : undefined;
}
