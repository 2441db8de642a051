/*
 * Reads the grants and then the locations of an account page by page, and gives both back with
 * their dates as text. Either list is whole or the call fails: one that is cut off at the page
 * limit becomes an error, and so does a continuation token that comes twice.
 */
import type { S3Control } from '@aws-sdk/client-s3-control';
import type { AccessGrant, AccessGrantsLocation } from '@corvane/bridge/permissions/accessGrants.ts';
import { collectPages } from '../../async/collectPages.ts';

/** How many pages are read of a list, and how long each is. */
const most = 100;
/**
 * Together with the 100 pages this bounds each list at 100,000 entries.
 */
const MaxResults = 1000;

export async function readGrants(
  control: S3Control,
  AccountId: string,
): Promise<{ grants: AccessGrant[]; locations: AccessGrantsLocation[] }> {
  const grants = await collectPages({
    async list(NextToken) {
      const page = await control.listAccessGrants({ AccountId, MaxResults, NextToken });
      return { NextToken: page.NextToken, items: page.AccessGrantsList };
    },
    repeated: 'Access Grants returned a repeated continuation token',
    most,
  });
  // A shortened list would look like a complete one in the window, so none is given.
  if (grants.truncated)
    throw new Error('Access Grants listing exceeded 100 pages; narrow the inventory in AWS');
  const locations = await collectPages({
    async list(NextToken) {
      const page = await control.listAccessGrantsLocations({ AccountId, MaxResults, NextToken });
      return { NextToken: page.NextToken, items: page.AccessGrantsLocationsList };
    },
    repeated: 'Access Grants locations returned a repeated continuation token',
    most,
  });
  if (locations.truncated) throw new Error('Access Grants locations listing exceeded 100 pages');
  return { grants: grants.items.map(withTimeAsText), locations: locations.items.map(withTimeAsText) };
}

/** What AWS tells of a grant or a location, for the window. */
export function withTimeAsText<Entry extends { CreatedAt?: Date | undefined }>({
  CreatedAt,
  ...entry
}: Entry): Omit<Entry, 'CreatedAt'> & { CreatedAt: string | undefined } {
  // An entry without a date keeps the key CreatedAt with undefined as its value.
  return { ...entry, CreatedAt: CreatedAt?.toISOString() };
}
