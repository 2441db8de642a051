import { ask, request } from '../declare.ts';

/** Read-only profiles, the log of changes, taking them back, and scans by schedule. */
export const guardrailRequests = {
  zavuGuardGet: ask('zavu:guard:get', 'reads'),
  zavuGuardSet: request('zavu:guard:set', 'reads'),
  zavuGuardUnlock: request('zavu:guard:unlock', 'reads'),
  zavuAuditList: request('zavu:audit:list', 'reads'),
  zavuAuditExport: request('zavu:audit:export', 'reads'),
  zavuUndoList: request('zavu:undo:list', 'reads'),
  zavuUndoApply: request('zavu:undo:apply', 'checked'),
  zavuScansList: ask('zavu:scans:list', 'reads'),
  zavuScansSchedule: request('zavu:scans:schedule', 'reads'),
};
