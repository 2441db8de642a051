import type { AccessPointAddress } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';

/** An access point of a bucket, in whose Region it is. */
interface BucketAccessPoint extends AccessPointAddress {
  bucketName: string;
}

const listKey = ({ bucketName }: { bucketName: string }) => ['accessPoints', bucketName];
const policyKey = ({ bucketName, name }: BucketAccessPoint) => ['accessPointPolicy', bucketName, name];

export function useAccessPoints(bucketName: string) {
  return useRead({
    key: listKey({ bucketName }),
    request: () => api.listAccessPoints({ bucketName }),
    reason: 'Failed to list access points',
    select: ({ accessPoints }) => accessPoints,
    staleTime: 0,
  });
}

export function useCreateAccessPoint() {
  return useChange({
    request: (wanted: Parameters<typeof api.createAccessPoint>[0]) => api.createAccessPoint(wanted),
    reason: 'Failed to create access point',
    touches: (wanted) => [listKey(wanted), policyKey(wanted)],
  });
}

export function useDeleteAccessPoint() {
  return useChange({
    request: (point: BucketAccessPoint) => api.deleteAccessPoint(point),
    reason: 'Failed to delete access point',
    touches: (point) => [listKey(point)],
  });
}

/** The text of an access point's policy; `null` when it has none. */
export function useAccessPointPolicy(point: BucketAccessPoint) {
  return useRead({
    key: policyKey(point),
    request: () => api.getAccessPointPolicy(point),
    reason: 'Failed to get access point policy',
    select: ({ policy }) => policy,
    staleTime: 0,
  });
}

/** Gives an access point another policy in place of the one that the user has seen, or none. */
export function useReplaceAccessPointPolicy() {
  const { touches, show } = useAnswerCache(policyKey);
  return useChange({
    request: ({ policy, ...seen }: BucketAccessPoint & { policy: string | null; seen: string | null }) =>
      policy === null ? api.deleteAccessPointPolicy(seen) : api.putAccessPointPolicy({ ...seen, policy }),
    reason: 'Failed to set access point policy',
    touches,
    show: (_, change) => show({ success: true, policy: change.policy }, change),
  });
}
