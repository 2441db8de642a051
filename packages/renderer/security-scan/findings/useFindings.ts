import type { FindingStatus, Severity } from '@corvane/bridge/security-scan/findings.ts';
import { keepPreviousData } from '@tanstack/react-query';
import { useRead } from '../../requests/index.ts';

export const pageSize = 100;

export interface Shown {
  severity: Severity | 'all';
  status: FindingStatus;
  /** From 0 on. */
  page: number;
}

export const findingsKey = ['securityFindings'];

/** One page of what a scan has found. */
export function useFindings(runId: string, { severity, status, page }: Shown) {
  return useRead({
    key: [...findingsKey, runId, severity, status, page],
    request: () =>
      api.piiListFindings({
        runId,
        severity: severity === 'all' ? undefined : severity,
        statusFilter: status,
        limit: pageSize,
        offset: page * pageSize,
      }),
    reason: 'Failed to list findings',
    staleTime: 0,
    // The list stays in place while the next page comes.
    placeholderData: keepPreviousData,
  });
}

/** How many of a scan's findings are open, by their severity. */
export function useFindingCounts(runId: string) {
  return useRead({
    key: [...findingsKey, runId, 'counts'],
    request: () => api.piiGetFindingCounts({ runId }),
    reason: 'Failed to count findings',
    staleTime: 0,
  });
}
