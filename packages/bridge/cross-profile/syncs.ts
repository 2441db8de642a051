import { ask, event, packed, reply, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type {
  CrossProfileSyncInput,
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from './syncRelationship.ts';
import type { SavedProfileRefusal } from './transfers.ts';

type RelationshipId = string;
type RunId = string;
type RunReply = { success: true; run: CrossProfileSyncRun } | SavedProfileRefusal;

/** Saved relationships of two places that are kept alike; the guard judges the destination's profile. */
export const crossProfileSyncRequests = {
  crossProfileSyncListProfiles: ask<Answer<{ profiles: CrossProfileSyncRelationship[] }>>(
    'crossProfileSync:listProfiles',
    'reads',
  ),
  crossProfileSyncSaveProfile: request<
    CrossProfileSyncInput,
    Answer<{ profile: CrossProfileSyncRelationship }>
  >('crossProfileSync:saveProfile', 'reads'),
  crossProfileSyncDeleteProfile: request<RelationshipId, Answer<{ deleted: boolean }>>(
    'crossProfileSync:deleteProfile',
    'reads',
  ),
  /** Takes a saved relationship's id, or one that is not saved. */
  crossProfileSyncPreview: request<
    { profileId: RelationshipId } | CrossProfileSyncInput,
    Answer<{ plan: CrossProfileSyncPlan }>
  >('crossProfileSync:preview', 'reads'),
  crossProfileSyncStart: request<RelationshipId, RunReply>('crossProfileSync:start', 'checked'),
  crossProfileSyncCancel: request<RunId, RunReply>('crossProfileSync:cancel', 'reads'),
  /** Lists the runs of every relationship when none is named. */
  crossProfileSyncListRuns: packed(
    'crossProfileSync:listRuns',
    'reads',
    (relationshipId?: RelationshipId) => relationshipId,
    reply<Answer<{ runs: CrossProfileSyncRun[] }>>(),
  ),
  crossProfileSyncGetRun: request<RunId, RunReply>('crossProfileSync:getRun', 'reads'),
};

export const crossProfileSyncEvents = {
  /** Brings the whole run after each change. */
  onCrossProfileSyncProgress: event<CrossProfileSyncRun>('crossProfileSync:progress'),
};
