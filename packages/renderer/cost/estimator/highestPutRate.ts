import { regionalS3Rates } from '../priceList.ts';

/** The highest price for 1,000 requests that write or list, and where it is charged. */
export interface HighestPutRate {
  put1000: number;
  region: string;
  /** Only the given Regions were compared, as the price of each is known. */
  fromScanRegions: boolean;
}

/** Finds the highest rate among the given Regions, or among all when none are given or one is unknown. */
export function highestPutRate(scanRegions: readonly string[] = []): HighestPutRate {
  const given = scanRegions.map((region) => region.trim().toLowerCase());
  const fromScanRegions = given.length > 0 && given.every((region) => regionalS3Rates.has(region));
  const rateIn = (region: string) => regionalS3Rates.get(region)!.put1000;
  const region = (fromScanRegions ? given : [...regionalS3Rates.keys()]).reduce((highest, next) =>
    rateIn(next) > rateIn(highest) ? next : highest,
  );
  return { put1000: rateIn(region), region, fromScanRegions };
}
