import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export interface PrefixPair {
  leftBucket: string;
  leftPrefix?: string | undefined;
  rightBucket: string;
  rightPrefix?: string | undefined;
  /** How many objects of each side are listed; 10,000 unless given. */
  maxObjects?: number | undefined;
}

export interface ComparedObject {
  key: string;
  /** In bytes. */
  size: number;
  /** ISO 8601. */
  lastModified?: string | undefined;
  /** With its quotes. */
  eTag?: string | undefined;
}

export type PrefixStatus = 'match' | 'left-only' | 'right-only' | 'left-newer' | 'right-newer' | 'different';

export interface PrefixRow {
  /** The key without its side's prefix. */
  relativeKey: string;
  status: PrefixStatus;
  /** How far the ETags back the status. */
  checksum: 'metadata-only' | 'different' | 'unavailable';
  left?: ComparedObject | undefined;
  right?: ComparedObject | undefined;
}

interface ListedSide {
  count: number;
  region: string;
  /** How many LIST requests the listing took. */
  pages: number;
  /** There are more objects than were listed. */
  truncated: boolean;
}

export interface PrefixComparison {
  /** In the order in which people sort names. */
  rows: PrefixRow[];
  counts: Partial<Record<PrefixStatus, number>>;
  left: ListedSide;
  right: ListedSide;
  /** Both sides were listed completely. */
  safeToApply: boolean;
  /** ISO 8601. */
  comparedAt: string;
}

/** Compares two places of buckets by their listings alone. */
export const comparePrefixesRequests = {
  tier4ComparePrefixes: request<PrefixPair, Answer<PrefixComparison>>('tier4:comparePrefixes', 'reads'),
};
