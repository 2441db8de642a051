import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** Where access points are: in the Region of their bucket, or in the one that is named. */
export interface AccessPointPlace {
  bucketName?: string | undefined;
  /** The session's, unless it is named. */
  region?: string | undefined;
  /** The session's, unless it is named. */
  accountId?: string | undefined;
}

export interface AccessPointAddress extends AccessPointPlace {
  name: string;
}

export interface AccessPointSummary {
  name: string;
  bucket: string;
  /** From where it can be reached: "Internet" or "VPC". */
  networkOrigin?: string | undefined;
  accessPointArn?: string | undefined;
  /** Stands for a bucket's name in requests for its objects. */
  alias?: string | undefined;
  bucketAccountId?: string | undefined;
}

export interface PublicAccessFlags {
  blockPublicAcls: boolean;
  blockPublicPolicy: boolean;
  ignorePublicAcls: boolean;
  restrictPublicBuckets: boolean;
}

export interface AccessPointDetail extends Omit<AccessPointSummary, 'bucketAccountId'> {
  publicAccessBlock?: PublicAccessFlags | undefined;
  creationDate?: string | undefined;
  endpoints?: Record<string, string> | undefined;
}

export interface NewAccessPoint extends AccessPointAddress {
  bucketName: string;
  /** What it leaves out is blocked. */
  publicAccessBlock?: Partial<PublicAccessFlags> | undefined;
  /** Lets in only what comes from this network. */
  vpcId?: string | undefined;
}

export function isVpcId(text: string): boolean {
  return /^vpc-([0-9a-f]{8}|[0-9a-f]{17})$/.test(text);
}

export const vpcIdFault = 'VPC ID must be vpc- followed by 8 or 17 lowercase hexadecimal characters.';

/** Access points in one Region. */
export const accessPointRequests = {
  /** All of a bucket; without one, all of the Region. */
  listAccessPoints: request<AccessPointPlace, Answer<{ accessPoints: AccessPointSummary[] }>>(
    'listAccessPoints',
    'reads',
  ),
  getAccessPoint: request<AccessPointAddress, Answer<{ accessPoint: AccessPointDetail }>>(
    'getAccessPoint',
    'reads',
  ),
  createAccessPoint: request<NewAccessPoint, Answer<Pick<AccessPointSummary, 'accessPointArn' | 'alias'>>>(
    'createAccessPoint',
    'changes',
  ),
  deleteAccessPoint: request<AccessPointAddress, Answer>('deleteAccessPoint', 'changes'),
  /** The policy's text as it was written; `null` when the access point has none. */
  getAccessPointPolicy: request<AccessPointAddress, Answer<{ policy: string | null }>>(
    'getAccessPointPolicy',
    'reads',
  ),
  /** `seen` is the policy that the user began with. With another one by now, nothing is written: "SettingsChanged". */
  putAccessPointPolicy: request<AccessPointAddress & { policy: string; seen: string | null }, Answer>(
    'putAccessPointPolicy',
    'changes',
  ),
  /** Deletes only the policy that the user has `seen`. With another one by now, nothing is deleted: "SettingsChanged". */
  deleteAccessPointPolicy: request<AccessPointAddress & { seen: string | null }, Answer>(
    'deleteAccessPointPolicy',
    'changes',
  ),
};
