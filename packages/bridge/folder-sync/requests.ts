/*
 * Merges three groups of folder sync requests into one object; a repeated name would take the
 * later entry.
 */
import { conflictRequests } from './conflicts.ts';
import { profileRequests } from './profiles.ts';
import { runRequests } from './runs.ts';

export const folderSyncRequests = { ...profileRequests, ...runRequests, ...conflictRequests };
