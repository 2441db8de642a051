import { ask, request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** A profile of the AWS files, as one to examine. */
export interface ExaminableProfile {
  name: string;
  kind: string;
  /** What the user calls this kind of sign-in. */
  label: string;
  usesMfa: boolean;
}

export interface DiagnosisRequest {
  /** The signed-in session, a profile of the AWS files, or a server that somebody has tried to sign in to. */
  target: 'active' | 'profile' | 'server';
  /** Of that server. */
  endpoint?: string | undefined;
  profileName?: string | undefined;
  /** Six digits, for a profile that needs them. */
  mfaCode?: string | undefined;
  /** What went wrong before, to be explained. */
  errorMessage?: string | undefined;
  /** Sends a compatible server one signed request, for which it may charge. */
  includeCompatibleRequest?: boolean | undefined;
}

/** What one examination has found. */
export interface AuthCheck {
  /** "identity", "tls-config", "system-proxy", "reach-" with a host, and others. */
  id: string;
  label: string;
  status: 'pass' | 'warn' | 'fail' | 'info' | 'skipped';
  summary: string;
  detail?: string | undefined;
  /** The step that helps. */
  fix?: string | undefined;
}

/** Something that ends, and when. */
export interface Expiry {
  label: string;
  /** ISO 8601. */
  expiresAt: string;
}

/** Why signing in works or fails. No secret is in it. */
export interface AuthDiagnosis {
  /** ISO 8601. */
  generatedAt: string;
  /** What was examined. */
  targetLabel: string;
  overall: 'healthy' | 'warning' | 'failing';
  /** What fails comes first, and the likeliest cause before the others. */
  checks: AuthCheck[];
  /** Whom AWS takes the keys for. */
  identity?: { account?: string | undefined; arn?: string | undefined } | undefined;
  /** How far this computer's clock is ahead of the server's; unknown when none has told its time. */
  clock?: { aheadSeconds: number } | undefined;
  expiries: Expiry[];
  /** What holds for the connections, beside the defaults. */
  network: { sources: string[]; proxy?: string | undefined; caBundle?: string | undefined };
  /** The message that was to be explained. */
  lastError?: string | undefined;
  /** All results as a text to send to somebody who helps. */
  report: string;
}

/** Finds out why signing in fails. It changes nothing. */
export const authDoctorRequests = {
  authDoctorRun: request<DiagnosisRequest, { success: true; result: AuthDiagnosis } | Failure>(
    'authDoctor:run',
    'reads',
  ),
  authDoctorListProfiles: ask<
    { success: true; profiles: ExaminableProfile[] } | (Failure & { profiles: [] })
  >('authDoctor:listProfiles', 'reads'),
};
