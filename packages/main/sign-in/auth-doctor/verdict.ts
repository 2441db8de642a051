import type { AuthCheck, AuthDiagnosis } from '@corvane/bridge/sign-in/authDoctor.ts';
import type { Subject } from './subject.ts';

/** What was found, by what it is about. */
export interface Findings {
  clock: AuthCheck;
  /** The error that the user has seen, unless another finding explains it. */
  lastError: AuthCheck[];
  /** The settings for the connections, and the connections themselves. */
  way: AuthCheck[];
  credentials: AuthCheck[];
}

/** Judges the findings as a whole, with the likeliest cause first. */
export function reachVerdict(
  { label, isSignedOut, isProfile }: Pick<Subject, 'label' | 'isSignedOut' | 'isProfile'>,
  { clock, lastError, way, credentials }: Findings,
): Pick<AuthDiagnosis, 'targetLabel' | 'overall' | 'checks'> {
  // Who cannot sign in knows that they are not signed in, and perhaps means a compatible server.
  const isPerhapsCompatible = isSignedOut && lastError.some(hasFailed);
  // A wrong clock and a broken way are behind much that fails after them.
  const causes = [
    clock,
    ...(isProfile ? lastError.map(withoutAlarm) : lastError),
    ...(isPerhapsCompatible ? way.map(withoutAlarm) : way),
  ];
  const isConsequence = isSignedOut && causes.some(hasFailed);
  const checks = likeliestFirst(causes, isConsequence ? credentials.map(withoutAlarm) : credentials);

  const failures = checks.filter(hasFailed);
  const hasWarning = checks.some(({ status }) => status === 'warn');
  const isOtherSignIn =
    !isSignedOut && failures.length > 0 && failures.every(({ id }) => id === 'last-error');
  return {
    targetLabel: isOtherSignIn ? `Your last attempt to sign in failed. ${label} shows no fault.` : label,
    overall: failures.length > 0 ? 'failing' : hasWarning ? 'warning' : 'healthy',
    checks,
  };
}

function hasFailed({ status }: AuthCheck): boolean {
  return status === 'fail';
}

/** Makes a remark of what is no trouble here. */
function withoutAlarm(check: AuthCheck): AuthCheck {
  const { status, detail, fix } = check;
  if (status !== 'fail' && status !== 'warn') return check;
  return { ...check, status: 'info', detail: detail ?? fix, fix: undefined };
}

/** What works follows what does not, and begins with the credentials. A step that mends several things is named once. */
function likeliestFirst(causes: AuthCheck[], credentials: AuthCheck[]): AuthCheck[] {
  const all = [...causes, ...credentials];
  const sorted = [
    ...all.filter(hasFailed),
    ...all.filter(({ status }) => status === 'warn'),
    ...[...credentials, ...causes].filter(({ status }) => status !== 'fail' && status !== 'warn'),
  ];
  return sorted.map((check, index) => {
    const isRepeated = sorted.slice(0, index).some(({ fix }) => fix === check.fix);
    return isRepeated ? { ...check, fix: undefined } : check;
  });
}
