import { event, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { KeyFilter } from './notificationConflicts.ts';

interface BackfillScope extends KeyFilter {
  bucketName: string;
  region: string;
  /** 10,000 unless given, and 100,000 at most. */
  maxObjects?: number | undefined;
}

/** What is asked of a backfill. */
export interface Backfill extends BackfillScope {
  /** Its name or its ARN. */
  functionName: string;
  /** How many objects are sent at once: 10 unless given, and 50 at most. */
  concurrency?: number | undefined;
}

/** What a backfill would send. */
export interface BackfillPreview {
  count: number;
  totalBytes: number;
  /** The first keys. */
  sample: string[];
  /** There are more than were asked for. */
  truncated: boolean;
}

/** Sending a function the objects that were there before its trigger. */
export const backfillRequests = {
  lambdaBuilderPreviewBackfill: request<BackfillScope, Answer<BackfillPreview>>(
    'lambdaBuilder:previewBackfill',
    'reads',
  ),
  lambdaBuilderStartBackfill: request<
    Backfill & {
      /** 8 to 64 letters, digits and "-", by which its progress is told. */
      backfillId: string;
    },
    Answer<{ started: true }>
  >('lambdaBuilder:startBackfill', 'changes'),
  lambdaBuilderCancelBackfill: request<{ backfillId: string }, Answer>(
    'lambdaBuilder:cancelBackfill',
    'stops',
  ),
};

export interface BackfillProgress {
  /** As the window gave it with `lambdaBuilderStartBackfill`. */
  backfillId: string;
  /** For a window that has not begun it, as it was opened since. */
  asked: Backfill;
  phase: 'listing' | 'invoking' | 'done' | 'cancelled' | 'error';
  listed?: number;
  invoked: number;
  failed: number;
  /** Why the first objects have failed. */
  errors?: string[];
  error?: string;
}

export const backfillEvents = {
  onLambdaBuilderBackfillProgress: event<BackfillProgress>('lambdaBuilder:backfillProgress'),
};
