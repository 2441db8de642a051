/*
 * Examines a profile of the AWS files in two stages: what the files and the sign-in cache tell,
 * then whether AWS accepts the keys. The first stage runs when the subject is made and also yields
 * the servers to visit; the second runs in identify, after those visits. An obstacle or an
 * unreached server ends it before anybody is asked for credentials. The remedies name the profile
 * or file where the user has to act.
 */
import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';
import {
  clientNetworkConfig,
  inspectAwsProfile,
  inspectSsoTokenCache,
  PROFILE_KIND_LABELS,
  type ProfileInspection,
  type ProfileStep,
  probeSharedProfile,
  readAwsSharedFiles,
} from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import type { Remedy } from './credentialCauses.ts';
import { awsServers } from './reach.ts';
import { explainRefusal } from './refusal.ts';
import { credentials, identity, notAsked, type Subject } from './subject.ts';

/** In milliseconds. A command may ask the user for something first. */
const longestWait = { command: 30_000, server: 10_000 };

/** A profile of the AWS files, examined as the program signs in with it. */
export async function awsProfile(name: string, mfaCode: string | undefined): Promise<Subject> {
  // The probe gets these same contents later, so an edit in between cannot make it judge another
  // profile than the one inspected.
  const files = readAwsSharedFiles();
  const inspection = inspectAwsProfile(files, name);
  // A profile without a Region is examined as one in us-east-1, in the addresses as well as in the
  // explanations.
  const { steps, region = 'us-east-1' } = inspection;
  const ssoRegion = steps.find((step) => step.ssoRegion)?.ssoRegion;
  const [s3, sts, portal] = await Promise.all([
    awsServers.s3(region),
    awsServers.sts(region),
    ssoRegion && awsServers.portal(ssoRegion),
  ]);
  // Found now but reported in identify, so the way to the servers is examined even for a profile
  // that cannot work yet.
  const obstacle = findObstacle(inspection, files.configPath, mfaCode);
  const source = describeSource(inspection);
  return {
    label: `AWS profile “${name}”`,
    isProfile: true,
    target: { profileName: name },
    awsRegion: region,
    servers: [
      { url: s3 },
      { url: sts, tellsIdentity: true },
      ...(portal ? [{ url: portal, tellsIdentity: true }] : []),
    ],
    async identify(options, unreached) {
      if (obstacle) return { checks: [obstacle, notAsked('there are no credentials yet')] };
      if (unreached) return { checks: [source, notAsked(`there is no way to ${unreached}`)] };
      // One such step anywhere in the chain raises the limit for the whole probe from 10 to 30
      // seconds.
      const runsCommand = steps.some((step) => step.kind === 'credential-process');
      const probe = await probeSharedProfile(name, {
        files,
        clientConfig: clientNetworkConfig(options),
        timeoutMs: runsCommand ? longestWait.command : longestWait.server,
        ...(mfaCode && { mfaCodeProvider: async () => mfaCode }),
      });
      const {
        ok,
        stage,
        account,
        arn,
        credentialExpiresAt: expiresAt,
        errorName = '',
        errorMessage = '',
      } = probe;
      const expiries = expiresAt ? [{ label: 'Keys of the profile', expiresAt }] : [];
      if (ok) {
        const summary = `AWS accepts the keys. They belong to the account ${account}.`;
        return {
          checks: [source, identity({ status: 'pass', summary })],
          identity: { account, arn },
          expiries,
        };
      }
      const refusal = explainRefusal(codedError(errorName, errorMessage), {
        remedy: remedyFor(name, steps.at(-1)),
        way: { server: sts.host, awsRegion: region },
        hidden: [mfaCode],
      });
      // At this stage the profile did give keys and STS refused them: the source holds, the
      // identity fails, and the expiry is still worth showing. At other stages the credentials
      // themselves are the failure.
      if (stage === 'sts') return { checks: [source, identity({ status: 'fail', ...refusal })], expiries };
      const fault = findFault(inspection, files.configPath, errorMessage);
      // The fault is spread last, so its summary and fix replace those of the refusal. If it is
      // undefined, the refusal stands unchanged.
      const failure = credentials({ status: 'fail', ...refusal, ...fault });
      return { checks: [failure, notAsked('there are no credentials')] };
    },
  };
}

function describeSource({ kind, steps, issues }: ProfileInspection): AuthCheck {
  const detail = [...steps.map((step) => step.detail), ...issues].join(' ');
  return credentials({ status: 'pass', summary: `${PROFILE_KIND_LABELS[kind]}.`, detail });
}

/** What makes it pointless to ask anybody for credentials. */
function findObstacle(
  { profile, found, steps, issues, usesMfa }: ProfileInspection,
  configPath: string,
  mfaCode: string | undefined,
): AuthCheck | undefined {
  const fail = (summary: string, fix: string) => credentials({ status: 'fail', summary, fix });
  // Only the first issue is told; the default serves a chain that is broken without one.
  const [fault = 'The profile names no source of credentials.'] = issues;
  const last = steps.at(-1);
  if (!found || !last) return fail(fault, `Choose another profile, or add “${profile}” to ${configPath}.`);
  if (last.kind === 'unresolvable')
    return fail(fault, `Complete the profile “${last.profile}” in ${configPath}.`);
  // The chain ends where it should go on.
  if (last.sourceProfile && !last.credentialSource) {
    return fail(
      fault,
      `Let source_profile of “${last.profile}” name a profile that has credentials of its own, in ${configPath}.`,
    );
  }
  // The first step whose cache has a problem decides, and its exists tells a sign-in that has
  // ended from one that was never made.
  const signIn = steps.map((step) => inspectSsoTokenCache(step)).find((cache) => cache?.problem);
  if (signIn) {
    return fail(
      signIn.exists
        ? 'The sign-in to IAM Identity Center has ended.'
        : 'There is no sign-in to IAM Identity Center yet.',
      `Run \`aws sso login --profile ${profile}\` in a terminal.`,
    );
  }
  // This stands last because a code is valid only briefly: the user is asked for it once no other
  // obstacle is left.
  if (usesMfa && !mfaCode) {
    return fail(
      'The role of this profile needs a code of your MFA device.',
      'Enter the six digits that the device shows, and run the diagnosis again.',
    );
  }
  return undefined;
}

/** What is wrong with a profile that gave no credentials, where its settings or its command tell. */
function findFault(
  { steps, issues }: ProfileInspection,
  configPath: string,
  message: string,
): Pick<AuthCheck, 'summary' | 'fix'> | undefined {
  // An issue that did not break the chain was no obstacle before, but explains a failure now.
  const [issue] = issues;
  if (issue) return { summary: issue, fix: `Correct this in ${configPath}.` };
  const command = steps.find((step) => step.processExecutable)?.processExecutable;
  // A chain can contain a command and still fail elsewhere, so the command is blamed only if the
  // message points to it or to a timeout.
  if (!command || !/credential_process|Command failed|timed out/i.test(message)) return undefined;
  return {
    summary: `The command “${command}” of credential_process gives no credentials.`,
    fix: 'Run it in a terminal: there it says what it lacks.',
  };
}

/**
 * The last step is where the chain gets its keys. If “deploy” takes its role with the keys of
 * “base”, the user is told to put new ones into “base”. The SSO command instead names the profile
 * that was examined.
 */
function remedyFor(name: string, step: ProfileStep | undefined): Remedy {
  const giveKeys = `Put into the profile “${step?.profile ?? name}”`;
  return {
    giveKeys,
    renew: step?.kind.startsWith('sso')
      ? `Run \`aws sso login --profile ${name}\` in a terminal.`
      : `${giveKeys} new keys.`,
  };
}
