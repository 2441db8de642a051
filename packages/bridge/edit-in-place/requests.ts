import { ask, event, request } from '../declare.ts';
import type { EditSession } from './editSession.ts';
import { objectProxyRequests } from './objectProxy.ts';

/** Objects opened in the user's own programs, whose saves go back to the bucket. */
export const editRequests = {
  editInPlaceStart: request('editInPlace:start', 'changes'),
  editInPlaceList: ask('editInPlace:list', 'reads'),
  editInPlaceStop: request('editInPlace:stop', 'reads'),
  editInPlaceResume: request('editInPlace:resume', 'checked'),
  editInPlaceResolveConflict: request('editInPlace:resolveConflict', 'checked'),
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
    | 'stopped'
    | 'error';
  session: EditSession;
  /** For the user. */
  message?: string;
}

export const editInPlaceEvents = {
  onEditInPlaceEvent: event<EditEvent>('editInPlace:event'),
};
