import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** One thing that was looked at to find out why a request was denied. */
export interface PermissionProbe {
  name: string;
  status: 'ok' | 'denied' | 'unavailable';
  /** Only with "ok". */
  value?: unknown;
  /** For the user. */
  detail: string;
}

/** What IAM says of the action under the identity's own policies. */
export type EffectiveDecision = 'allowed' | 'implicitDeny' | 'explicitDeny' | 'unavailable';

export interface PermissionFinding {
  /** Where the denial comes from, such as the bucket's policy. */
  layer: string;
  severity: 'high' | 'medium';
  title: string;
  evidence: string;
  remediation: string;
  /** What in this program does that next step. */
  help?: 'request-charges' | 'auth-doctor';
  /** AWS itself said so; otherwise it is a guess. */
  authoritative: boolean;
}

/** Why a request was denied, as far as can be told from outside. */
export interface PermissionDiagnosis {
  /** Whether the failure was a denial at all. */
  denied: boolean;
  action: string;
  /** An ARN. */
  resource: string;
  /** The likeliest first. */
  findings: PermissionFinding[];
  probes: PermissionProbe[];
  effectiveDecision: EffectiveDecision;
  identityArn?: string | undefined;
  limitations: string[];
}

export const diagnosisRequests = {
  diagnoseS3Access: request<
    {
      bucketName: string;
      key?: string | undefined;
      /** The IAM action that was denied, or else in plain words what the user did. */
      action?: string | undefined;
      operation?: string | undefined;
      errorMessage?: string | undefined;
    },
    Answer<{ diagnosis: PermissionDiagnosis }>
  >('diagnoseS3Access', 'reads'),
};
