import type { S3Control } from '@aws-sdk/client-s3-control';
import type { AccessGrant, AccessGrantsLocation } from '@corvane/bridge/permissions/accessGrants.ts';

interface Page {
  NextToken?: string | undefined;
}

interface Listing<Found extends Page> {
  /** As in "Access Grants". */
  name: string;
  tooLong: string;
  read: (place: { MaxResults: number; NextToken: string | undefined }) => Promise<Found>;
}

/** Reads all pages of a list, one after another. Fails where they lead on for ever. */
async function readPages<Found extends Page>({ name, tooLong, read }: Listing<Found>): Promise<Found[]> {
  const pages: Found[] = [];
  const sent = new Set<string | undefined>();
  for (let NextToken: string | undefined; !pages.length || NextToken; ) {
    if (pages.length === 100) throw new Error(tooLong);
    if (sent.has(NextToken)) throw new Error(`${name} returned a repeated continuation token`);
    sent.add(NextToken);
    const page = await read({ MaxResults: 1000, NextToken });
    pages.push(page);
    NextToken = page.NextToken;
  }
  return pages;
}

export async function readGrants(
  control: S3Control,
  AccountId: string,
): Promise<{ grants: AccessGrant[]; locations: AccessGrantsLocation[] }> {
  const grants = await readPages({
    name: 'Access Grants',
    tooLong: 'Access Grants listing exceeded 100 pages; narrow the inventory in AWS',
    read: (page) => control.listAccessGrants({ AccountId, ...page }),
  });
  const locations = await readPages({
    name: 'Access Grants locations',
    tooLong: 'Access Grants locations listing exceeded 100 pages',
    read: (page) => control.listAccessGrantsLocations({ AccountId, ...page }),
  });
  return {
    grants: grants.flatMap(({ AccessGrantsList = [] }) => AccessGrantsList.map(withTimeAsText)),
    locations: locations.flatMap(({ AccessGrantsLocationsList = [] }) =>
      AccessGrantsLocationsList.map(withTimeAsText),
    ),
  };
}

/** What AWS tells of a grant or a location, for the window. */
export function withTimeAsText<Entry extends { CreatedAt?: Date | undefined }>({
  CreatedAt,
  ...entry
}: Entry): Omit<Entry, 'CreatedAt'> & { CreatedAt: string | undefined } {
  return { ...entry, CreatedAt: CreatedAt?.toISOString() };
}
