import type { AuthCheck, AuthDiagnosis, Expiry } from '@corvane/bridge/sign-in/authDoctor.ts';
import type { ClientTarget, NetworkOptions } from '../../connections/index.ts';

/** A server that the sign-in or the files need. */
export interface NeededServer {
  url: URL;
  /** Without it nobody can tell whose the keys are. */
  tellsIdentity?: boolean;
  /** The files can be reached without it. */
  isOptional?: boolean;
}

/** What was found out about the credentials and whose they are. */
interface Identification {
  checks: AuthCheck[];
  identity?: AuthDiagnosis['identity'];
  expiries?: Expiry[];
}

/** Credentials to examine. */
export interface Subject {
  /** Names them for the user. */
  label: string;
  /** There are no credentials, only the way to AWS. */
  isSignedOut?: boolean;
  /** Set when a profile of the AWS files is examined, not the session. */
  isProfile?: boolean;
  /** For which network settings hold. */
  target: ClientTarget;
  /** None at a compatible server. */
  awsRegion?: string;
  servers: NeededServer[];
  /** Examines the credentials. With `unreached` there is no way to a server that would tell whose they are. */
  identify(options: NetworkOptions, unreached: string | undefined): Promise<Identification>;
}

type Finding = Pick<AuthCheck, 'status' | 'summary' | 'detail' | 'fix'>;

/** Where the credentials come from, and whether they can be had. */
export function credentials(finding: Finding): AuthCheck {
  return { id: 'credentials', label: 'Credentials', ...finding };
}

/** Whose the credentials are. */
export function identity(finding: Finding): AuthCheck {
  return { id: 'identity', label: 'Identity', ...finding };
}

/** Nobody was asked whose they are, because something else has to be mended first. */
export function notAsked(reason: string): AuthCheck {
  return identity({ status: 'skipped', summary: `Not examined, as ${reason}.` });
}

/** Stops a question that nobody answers: the user waits for all of them. */
export function soon(seconds = 10): { abortSignal: AbortSignal } {
  return { abortSignal: AbortSignal.timeout(seconds * 1000) };
}
