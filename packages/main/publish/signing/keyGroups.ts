/*
 * Reads the key groups of the account page by page and reduces them to their id, name and list of
 * key ids, the form in which signing uses them too.
 */
import type { CloudFront, KeyGroup as Found } from '@aws-sdk/client-cloudfront';
import type { KeyGroup } from '@corvane/bridge/publish/edge.ts';
import { permitted, readPages } from '../../delivery/index.ts';

/** Lists all key groups of the account. */
export async function listKeyGroups(cloudFront: CloudFront): Promise<KeyGroup[]> {
  const found = await permitted('cloudfront:ListKeyGroups', () =>
    readPages(
      async (page) => (await cloudFront.listKeyGroups(page)).KeyGroupList,
      'CloudFront returned a repeated key-group marker',
    ),
  );
  return found.map(({ KeyGroup }) => toKeyGroup(KeyGroup!));
}

/**
 * A missing name becomes empty text and missing keys an empty list, so callers can loop without a
 * check.
 */
export const toKeyGroup = ({ Id, KeyGroupConfig }: Found): KeyGroup => ({
  id: Id!,
  name: KeyGroupConfig?.Name ?? '',
  keys: KeyGroupConfig?.Items ?? [],
});
