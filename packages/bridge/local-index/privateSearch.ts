import { event, request } from '../declare.ts';
import type { Failure, Removed } from '../failure.ts';

/** The text files of a folder that can be indexed, as they were just listed. Nothing was read of them. */
export interface PrivateIndexPlanSummary {
  id: string;
  objectCount: number;
  totalBytes: number;
  /** How many requests the listing took. */
  pages: number;
  /** Too large, by themselves or together with the others. */
  skippedLarge: number;
  /** No text, by their names. */
  skippedType: number;
  /** Whether all of the folder was looked at. Otherwise nothing can be indexed. */
  complete: boolean;
  /** In ISO form. Until then it can be built. */
  expiresAt: string;
}

export interface PrivateIndexOutcome {
  /** Some objects were indexed and others were not. */
  partial: boolean;
  indexed: number;
  failed: number;
  /** The first hundred of them. */
  failures: { key: string; error: string }[];
}

export interface PrivateIndexProgress {
  done: number;
  total: number;
  indexed: number;
  failed: number;
}

export interface PrivateSearchResult {
  bucket: string;
  key: string;
  size: number;
  etag?: string | undefined;
  /** In milliseconds since 1970. */
  indexedAt: number;
  matchedTerms: number;
}

/** Without a bucket, all of the signed-in account's are meant. */
interface Scope {
  bucket?: string | undefined;
}

/** Search in the text of objects, without keeping or sending any of it. Each account finds only what it has indexed. */
export const privateSearchRequests = {
  privateSearchPlan: request<
    { region: string; bucket: string; prefix: string },
    { success: true; plan: PrivateIndexPlanSummary } | Failure
  >('privateSearch:plan', 'reads'),
  privateSearchBuild: request<
    { planId: string; confirm: boolean; runId?: string },
    ({ success: true } & PrivateIndexOutcome) | (Failure & Partial<PrivateIndexOutcome>)
  >('privateSearch:build', 'reads'),
  privateSearchSearch: request<
    Scope & { query: string; limit?: number },
    | {
        success: true;
        results: PrivateSearchResult[];
        /** How many words were looked for; missing when there was none. */
        terms?: number;
        localOnly?: true;
        /** How many objects were indexed with another search key, so that nothing is found in them. */
        unsearchable?: number;
      }
    | Failure
  >('privateSearch:search', 'reads'),
  privateSearchStats: request<
    Scope,
    { success: true; objectCount: number; sourceBytes: number; lastIndexedAt?: number | undefined } | Failure
  >('privateSearch:stats', 'reads'),
  privateSearchClear: request<Scope & { confirm: boolean }, Removed>('privateSearch:clear', 'reads'),
};

/** Told after every tenth object. The window itself follows the run by its `runId`, as any other over many objects. */
export const privateSearchProgress = event<PrivateIndexProgress>('privateSearch:progress');
