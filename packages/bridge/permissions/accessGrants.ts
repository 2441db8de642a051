import type { ReadOnlyRefusal } from '../declare.ts';
import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export type GrantPermission = 'READ' | 'WRITE' | 'READWRITE';

interface Grantee {
  GranteeType?: 'IAM' | 'DIRECTORY_USER' | 'DIRECTORY_GROUP' | undefined;
  GranteeIdentifier?: string | undefined;
}

/** Who may reach which keys, as AWS describes it. */
export interface AccessGrant {
  AccessGrantId?: string | undefined;
  AccessGrantArn?: string | undefined;
  AccessGrantsLocationId?: string | undefined;
  AccessGrantsLocationConfiguration?: { S3SubPrefix?: string | undefined } | undefined;
  Grantee?: Grantee | undefined;
  Permission?: GrantPermission | undefined;
  GrantScope?: string | undefined;
  ApplicationArn?: string | undefined;
  CreatedAt?: string | undefined;
}

/** A part of S3 in which grants can be given, as AWS describes it. */
export interface AccessGrantsLocation {
  AccessGrantsLocationId?: string | undefined;
  AccessGrantsLocationArn?: string | undefined;
  LocationScope?: string | undefined;
  IAMRoleArn?: string | undefined;
  CreatedAt?: string | undefined;
}

/** All of this is in one Region. */
interface Place {
  region: string;
}

/** Who is to get what. */
export interface AccessGrantInput {
  locationId: string;
  /** Which keys, from the location on. Nothing and "*" stand for all in it. */
  subPrefix?: string | undefined;
  /** "prefix" unless it is named. */
  scope?: 'prefix' | 'object' | undefined;
  granteeType: 'IAM' | 'DIRECTORY_USER' | 'DIRECTORY_GROUP';
  granteeIdentifier: string;
  permission: GrantPermission;
}

/** The grants of an account to people and programs, without a policy for each. */
export const accessGrantRequests = {
  zavuAccessGrantsList: request<
    Place,
    Answer<{
      accountId: string;
      grants: AccessGrant[];
      locations: AccessGrantsLocation[];
      /** False where the account has not begun to use Access Grants. */
      instanceExists: boolean;
    }>
  >('zavu:accessGrants:list', 'reads'),
  zavuAccessGrantsCreate: request<
    Place & AccessGrantInput & { confirm: boolean },
    Answer<{ grant: AccessGrant }> | ReadOnlyRefusal
  >('zavu:accessGrants:create', 'checked'),
  zavuAccessGrantsDelete: request<Place & { grantId: string; confirm: boolean }, Answer | ReadOnlyRefusal>(
    'zavu:accessGrants:delete',
    'checked',
  ),
  /** Asks AWS for the data of `target`, as in "s3://films/drafts/*". What it hands out for that goes nowhere. */
  zavuAccessGrantsTest: request<
    Place & { target: string; permission: GrantPermission; durationSeconds?: number | undefined },
    Answer<{
      matchedGrantTarget: string | undefined;
      grantee: Grantee | undefined;
      expiration: string | undefined;
      credentialsWithheld: true;
    }>
  >('zavu:accessGrants:test', 'reads'),
};
