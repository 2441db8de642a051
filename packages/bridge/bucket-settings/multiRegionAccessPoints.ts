import { orEmpty, packed, reply, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { PublicAccessBlock } from '../permissions/publicAccessBlock.ts';

/** The session's account, unless another is named. */
interface Account {
  accountId?: string | undefined;
}

export interface MultiRegionAccessPoint {
  name: string;
  alias?: string | undefined;
  arn?: string | undefined;
  /** Leads to the nearest of its buckets. */
  globalEndpoint?: string | undefined;
  /** As AWS gives it, such as "READY". */
  status?: string | undefined;
  createdAt?: string | undefined;
  regions: { bucket: string; region?: string | undefined; bucketAccountId?: string | undefined }[];
  publicAccessBlock?: PublicAccessBlock | undefined;
}

/** AWS makes and deletes them in the background. */
export interface MultiRegionAccessPointOperation {
  requestTokenArn?: string | undefined;
  operation?: string | undefined;
  status?: string | undefined;
  creationTime?: string | undefined;
  regions: { name?: string | undefined; status?: string | undefined }[];
  error?: Partial<Record<'code' | 'message' | 'resource' | 'requestId', string | undefined>>;
}

export interface MultiRegionRoute {
  bucket?: string | undefined;
  region?: string | undefined;
  /** 100 for a bucket that gets requests, and 0 for one that stands by. */
  trafficDialPercentage: number;
}

/** How many of its buckets get requests: all, one, or several. */
export type MultiRegionRouting = 'ACTIVE_ACTIVE' | 'ACTIVE_PASSIVE' | 'MULTI_ACTIVE';

export type BucketOfMultiRegion = string | { bucket: string; bucketAccountId?: string | undefined };

/** What tells how far AWS has come with it. */
type Begun = Answer<{ requestTokenArn: string | undefined }>;

export const multiRegionAccessPointRequests = {
  listMultiRegionAccessPoints: packed(
    'mrap:list',
    'reads',
    orEmpty<Account>,
    reply<
      Answer<{
        accountId: string;
        managementRegion: string;
        /** Where routes can be changed, also while one of these Regions is out of reach. */
        failoverControlRegions: string[];
        accessPoints: MultiRegionAccessPoint[];
      }>
    >(),
  ),
  getMultiRegionAccessPoint: request<
    Account & { name: string },
    Answer<{ accessPoint: MultiRegionAccessPoint | undefined }>
  >('mrap:get', 'reads'),
  getMultiRegionAccessPointOperation: request<
    Account & { requestTokenArn: string },
    Answer<{ operation: MultiRegionAccessPointOperation | undefined }>
  >('mrap:operation', 'reads'),
  createMultiRegionAccessPoint: request<
    Account & { confirm: boolean; name: string; buckets: BucketOfMultiRegion[] },
    Begun
  >('mrap:create', 'changes'),
  /** `confirmation` is its name, as the user has typed it. */
  deleteMultiRegionAccessPoint: request<Account & { name: string; confirmation: string }, Begun>(
    'mrap:delete',
    'changes',
  ),
  getMultiRegionAccessPointRoutes: request<
    Account & { mrapArn: string },
    Answer<{
      mrapArn: string;
      mode: MultiRegionRouting;
      /** Which Region has answered. */
      failoverControlRegion: string;
      routes: MultiRegionRoute[];
    }>
  >('mrap:routes', 'reads'),
  /** `confirmation` is the word "FAILOVER", as the user has typed it. Routes that are left out stay. */
  updateMultiRegionAccessPointRoutes: request<
    Account & { mrapArn: string; confirmation: string; routes: MultiRegionRoute[] },
    Answer<{ mode: MultiRegionRouting; convergenceExpectedMinutes: number; submittedAt: string }>
  >('mrap:updateRoutes', 'changes'),
};
