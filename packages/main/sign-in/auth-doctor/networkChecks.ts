import type { AuthCheck, AuthDiagnosis } from '@corvane/bridge/sign-in/authDoctor.ts';
import type { SystemProxy } from '@corvane/shell/system/systemProxy.ts';
import {
  type NetworkOptions,
  type NetworkResolution,
  proxyFor,
  redactProxyUrl,
} from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { networkDialog } from './cause.ts';
import { findConnectionCause } from './connectionCauses.ts';
import { inWords } from './inWords.ts';
import { quote } from './quote.ts';
import { reach } from './reach.ts';
import type { NeededServer } from './subject.ts';

/** What came of an attempt to reach a server. */
export interface Visit {
  server: NeededServer;
  /** How far this computer's clock is ahead, in milliseconds, where the server tells its time. */
  ahead?: number | undefined;
  failure?: unknown;
}

export async function visit(server: NeededServer, options: NetworkOptions): Promise<Visit> {
  try {
    const time = await reach(server.url, options);
    return { server, ahead: time && Date.now() - time.getTime() };
  } catch (failure) {
    return { server, failure };
  }
}

/** AWS refuses requests from this difference on; codes of MFA devices are refused earlier. */
const longestDifference = 5 * 60_000;
const worthMentioning = 60_000;

export function checkClock(ahead: number | undefined): AuthCheck {
  const check = { id: 'clock', label: 'Clock' };
  if (ahead === undefined) {
    return { ...check, status: 'skipped', summary: 'Not examined, as no server has told its time.' };
  }
  const difference = Math.abs(ahead);
  if (difference < worthMentioning) {
    return { ...check, status: 'pass', summary: 'It agrees with the server’s.' };
  }
  return {
    ...check,
    status: difference < longestDifference ? 'warn' : 'fail',
    summary: `The clock of this computer is ${inWords(difference)} ${ahead > 0 ? 'ahead of' : 'behind'} the server’s. Servers refuse requests from 5 minutes on.`,
    fix: 'Let the system set the date and time of this computer by itself.',
  };
}

/** The settings for the connections. What is wrong with them explains why there is no way to a server. */
export function checkSettings({ options, problems }: NetworkResolution, isCutOff: boolean): AuthCheck {
  const check = { id: 'tls-config', label: 'TLS & proxy settings' };
  if (problems.length > 0) {
    return {
      ...check,
      status: isCutOff ? 'fail' : 'warn',
      summary: problems.join(' '),
      fix: 'Correct this setting.',
    };
  }
  const { sources } = options;
  const summary = sources.length
    ? `In use: ${sources.join(', ')}.`
    : 'Default trust store, direct connection (no proxy).';
  return { ...check, status: 'pass', summary };
}

/** The proxy that other programs use, which this one does not follow by itself. */
export function checkSystemProxy(
  system: SystemProxy | undefined,
  { proxyEnv }: NetworkOptions,
  isCutOff: boolean,
): AuthCheck {
  const check = { id: 'system-proxy', label: 'System proxy' };
  if (!system) return { ...check, status: 'skipped', summary: 'The settings of the system cannot be read.' };
  const { url, script } = system;
  if (!url && !script) return { ...check, status: 'pass', summary: 'The system has no proxy set.' };
  const name = url ? redactProxyUrl(url) : `the one that the script ${script} chooses`;
  if (proxyEnv) return { ...check, status: 'pass', summary: `The system uses a proxy as well: ${name}.` };
  const summary = `Other programs go through a proxy, ${name}, but Corvane connects directly.`;
  if (!isCutOff)
    return { ...check, status: 'info', summary, detail: 'The server can be reached without it.' };
  return { ...check, status: 'fail', summary, fix: `Enter this proxy under ${networkDialog}.` };
}

/** Whether there is no way at all to a server. One that shows a certificate has been found. */
export function isCutOff({ failure }: Visit): boolean {
  return failure !== undefined && !/CERT|SIGNED|VERIFY|TLS|SSL/.test(extractAwsErrorCode(failure));
}

export function checkReach(
  { server: { url, isOptional }, failure }: Visit,
  { proxyEnv }: NetworkOptions,
  awsRegion: string | undefined,
): AuthCheck {
  const check = { id: `reach-${url.host}`, label: `Connection to ${url.host}` };
  const proxy = proxyFor(url, proxyEnv);
  const shownProxy = proxy && `The proxy ${redactProxyUrl(proxy)}`;
  if (failure === undefined) {
    return { ...check, status: 'pass', summary: `The server answers${proxy ? ' through the proxy' : ''}.` };
  }
  const [code, message] = [extractAwsErrorCode(failure), messageOf(failure)];
  // With a proxy, connections lead to there alone.
  const isOfProxy = proxy && /^E(NOTFOUND|AI_|CONNREFUSED|HOST|NET)/.test(code);
  const cause = isOfProxy
    ? {
        summary: `${shownProxy} cannot be reached.`,
        fix: `Correct it, or turn it off, under ${networkDialog}.`,
      }
    : findConnectionCause(`${code}: ${message}`, { server: url.host, awsRegion, proxy: shownProxy });
  return {
    ...check,
    status: isOptional ? 'warn' : 'fail',
    ...(cause ?? { summary: 'There is no way to the server.', fix: 'Try another network.' }),
    detail: quote(message),
  };
}

/** What holds for the connections, for the report. */
export function describeNetwork({ options, caBundlePath }: NetworkResolution): AuthDiagnosis['network'] {
  const { sources, proxyEnv } = options;
  const proxy = redactProxyUrl(proxyEnv?.HTTPS_PROXY ?? proxyEnv?.HTTP_PROXY);
  return { sources, ...(proxy && { proxy }), ...(caBundlePath && { caBundle: caBundlePath }) };
}
