import { ask, event, request } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';
import type { EditSession } from './editSession.ts';
import { objectProxyRequests } from './objectProxy.ts';

/** What may become of a local file whose object somebody else has changed. */
export const EDIT_CONFLICT_CHOICES = ['overwrite', 'keep-theirs', 'save-copy'] as const;
export type EditConflictChoice = (typeof EDIT_CONFLICT_CHOICES)[number];

/** What may become of a save that is not in the bucket yet. */
export const EDIT_STOP_MODES = ['upload-first', 'discard'] as const;
export type EditStopMode = (typeof EDIT_STOP_MODES)[number];

/** How the session stands now, also after a refusal if there is one. */
export type EditReply = { success: true; session: EditSession } | (CodedFailure & { session?: EditSession });

export type StopEditReply =
  | {
      success: true;
      /** Where a file is that could not be deleted, or that the user has saved beside the local one. */
      leftoverPath?: string;
      /** The save that was to be discarded had reached the bucket. */
      uploadedBeforeStop?: true;
    }
  /** `PENDING_CHANGES`: without a mode, nothing is lost. */
  | (CodedFailure & { session?: EditSession });

/** Objects opened in the user's own programs, whose saves go back to the bucket. */
export const editRequests = {
  /** Answers when the object stands open. One that is open already is only shown again. */
  editInPlaceStart: request<{ bucket: string; key: string }, EditReply>('editInPlace:start', 'changes'),
  editInPlaceList: ask<{ success: true; sessions: EditSession[] }>('editInPlace:list', 'reads'),
  editInPlaceStop: request<{ sessionId: string; mode?: EditStopMode | undefined }, StopEditReply>(
    'editInPlace:stop',
    'reads',
  ),
  editInPlaceResume: request<{ sessionId: string }, EditReply>('editInPlace:resume', 'checked'),
  editInPlaceResolveConflict: request<{ sessionId: string; choice: EditConflictChoice }, EditReply>(
    'editInPlace:resolveConflict',
    'checked',
  ),
};

export const editInPlaceRequests = { ...editRequests, ...objectProxyRequests };

export interface EditEvent {
  type:
    | 'downloading'
    | 'started'
    | 'changed'
    | 'uploading'
    | 'uploaded'
    | 'conflict'
    | 'resolved'
    | 'paused'
    | 'resumed'
    | 'moved'
    | 'stopped'
    | 'error';
  session: EditSession;
  /** For the user. */
  message?: string;
}

export const editInPlaceEvents = {
  onEditInPlaceEvent: event<EditEvent>('editInPlace:event'),
};
