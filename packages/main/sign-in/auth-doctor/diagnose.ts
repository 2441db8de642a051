/*
 * Runs one diagnosis from the network settings to the finished report. The servers are visited
 * first, because the subject has to know of an unreached one before it tries any keys. All checks
 * then feed the explanation of the last error, and that feeds the verdict. Redaction comes just
 * before the report, so what is added later would escape it.
 */
import { homedir } from 'node:os';
import { redactSecrets } from '@corvane/bridge/app/redaction/index.ts';
import type { AuthDiagnosis } from '@corvane/bridge/sign-in/authDoctor.ts';
import type { SystemProxy } from '@corvane/shell/system/systemProxy.ts';
import type { NetworkSettings } from '../../connections/index.ts';
import { explainLastError } from './lastError.ts';
import {
  checkClock,
  checkReach,
  checkSettings,
  checkSystemProxy,
  describeNetwork,
  isCutOff,
  visit,
} from './networkChecks.ts';
import { quote } from './quote.ts';
import { writeReport } from './report.ts';
import type { Subject } from './subject.ts';
import { reachVerdict } from './verdict.ts';

export interface DiagnosisParts {
  network: Pick<NetworkSettings, 'resolveNetworkOptions'>;
  findSystemProxy(): Promise<SystemProxy>;
  /** The program and the system, for the report. */
  program: string;
}

/** Examines credentials and the way to their servers. One that never answers fails its own check alone. */
export async function diagnose(
  subject: Subject,
  { network, findSystemProxy, program }: DiagnosisParts,
  errorMessage: string | undefined,
): Promise<AuthDiagnosis> {
  const generatedAt = new Date().toISOString();
  const resolution = network.resolveNetworkOptions(subject.target);
  const { options } = resolution;
  // The environment can lead to one server for all.
  const addresses = new Set(subject.servers.map(({ url }) => url.href));
  // Where servers share an address, the first one stands for all, with its own isOptional.
  const servers = [...addresses].map((href) => subject.servers.find(({ url }) => url.href === href)!);
  const [systemProxy, visits] = await Promise.all([
    findSystemProxy().catch(() => undefined),
    Promise.all(servers.map((server) => visit(server, options))),
  ]);
  const failed = visits.flatMap(({ server, failure }) => (failure ? server.url.href : []));
  // This searches the full list of the subject: if S3 and STS share an address, the entry that was
  // visited may be the one without tellsIdentity.
  const unreached = subject.servers.find(
    ({ url, tellsIdentity }) => tellsIdentity && failed.includes(url.href),
  );
  const {
    checks: credentials,
    identity,
    expiries = [],
  } = await subject.identify(options, unreached?.url.host);

  // A difference of 0 is a measurement too, hence the comparison with undefined.
  const ahead = visits.find((each) => each.ahead !== undefined)?.ahead;
  const clock = checkClock(ahead);
  const way = [
    checkSettings(resolution, failed.length > 0),
    checkSystemProxy(systemProxy, options, visits.some(isCutOff)),
    ...visits.map((each) => checkReach(each, options, subject.awsRegion)),
  ];
  const lastError = explainLastError(errorMessage, [clock, ...way, ...credentials]);
  const diagnosis = {
    generatedAt,
    ...reachVerdict(subject, { clock, lastError, way, credentials }),
    identity,
    clock: ahead === undefined ? undefined : { aheadSeconds: Math.round(ahead / 1000) },
    expiries,
    network: describeNetwork(resolution),
    lastError: errorMessage && quote(errorMessage),
  };
  // The round trip through JSON reaches strings at any depth, and drops fields that are undefined,
  // such as a clock that was not measured.
  const shown: typeof diagnosis = JSON.parse(JSON.stringify(diagnosis), (_, value) =>
    typeof value === 'string' ? redactSecrets(value, homedir()) : value,
  );
  return { ...shown, report: writeReport(shown, program) };
}
