/*
 * Bundles the create, delete and test calls for the grants of one Region.
 */
import type { AccessGrantInput, GrantPermission } from '@corvane/bridge/permissions/accessGrants.ts';
import { useChange } from '../../requests/index.ts';

export const grantsKey = ['accessGrants'];

/** Gives, takes back and tries out access in a Region. */
export function useGrantChanges(region: string) {
  // A create or delete makes both the list and the audit log out of date. The grants key stands
  // without a Region here.
  const touches = () => [grantsKey, ['auditLog']];
  return {
    create: useChange({
      // `region` comes after the spread, so the Region of the hook is the one that counts.
      request: (grant: AccessGrantInput) => api.zavuAccessGrantsCreate({ ...grant, region, confirm: true }),
      reason: 'AWS gave no reason',
      touches,
      name: 'Grant',
      review: ({ granteeIdentifier }) => ({
        operation: 's3-access-grants',
        region,
        resource: granteeIdentifier,
      }),
    }),
    remove: useChange({
      request: (grantId: string) => api.zavuAccessGrantsDelete({ region, grantId, confirm: true }),
      reason: 'AWS gave no reason',
      touches,
    }),
    test: useChange({
      // Has no `touches`, as a test alters no grant.
      request: (wanted: { target: string; permission: GrantPermission }) =>
        api.zavuAccessGrantsTest({ region, ...wanted }),
      reason: 'AWS gave no reason',
    }),
  };
}
