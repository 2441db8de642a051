import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** Something about a site that was looked at: what is wrong with it, what could be better, or that it is all right. */
export interface SiteFinding {
  id: string;
  category: string;
  severity: 'error' | 'warning' | 'info' | 'ok';
  title: string;
  detail: string;
  resource?: string | undefined;
  /** The fix that mends it, if there is one. */
  fixId?: string | undefined;
}

/** One value that a fix changes. */
export interface SiteFixChange {
  resource: string;
  path: string;
  before?: unknown;
  after?: unknown;
}

/** In the order in which fixes take them. */
export type SiteFixStep =
  | 'create-origin-access-control'
  | 'put-bucket-policy'
  | 'publish-function'
  | 'update-distribution'
  | 'put-public-access-block';

export interface SiteFix {
  id: string;
  title: string;
  summary: string;
  changes: SiteFixChange[];
  permissions: string[];
  warnings: string[];
  /** What AWS may bill of it. */
  billable?: 'cloudfront-function-change' | undefined;
  /** Names exactly these steps, made of exactly what was found. */
  fingerprint: string;
  steps: SiteFixStep[];
}

export interface SiteDiagnosis {
  distributionId: string;
  domainName: string;
  eTag: string;
  s3OriginCount: number;
  findings: SiteFinding[];
  fixes: SiteFix[];
}

/** What a fix has done, also when it did not come to its end. */
export interface SiteFixProgress {
  completed?: SiteFixStep[];
  createdOacId?: string | undefined;
  functionArn?: string | undefined;
}

/** Finds out why a site behind CloudFront refuses its visitors, and mends it. */
export const siteDoctorRequests = {
  cloudFrontDoctorDiagnose: request<{ distributionId: string }, Answer<SiteDiagnosis>>(
    'cloudFrontDoctor:diagnose',
    'reads',
  ),
  /** Refuses with "STALE_PREVIEW" once anything is another than what the fix was made of. */
  cloudFrontDoctorApplyFix: request<
    { distributionId: string; fixId: string; eTag: string; fingerprint: string; confirm: boolean },
    | ({ success: true; fixId: string; eTag: string } & SiteFixProgress)
    | (CodedFailure & SiteFixProgress & { failedStep?: SiteFixStep })
  >('cloudFrontDoctor:applyFix', 'changes'),
};
