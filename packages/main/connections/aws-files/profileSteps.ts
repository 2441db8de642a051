import { win32 } from 'node:path';
import type { IniSection } from './ini.ts';
import type { ProfileLink, ProfileStep } from './profileLink.ts';
import type { AwsSharedFiles } from './sharedFiles.ts';
import { inspectLegacySso, inspectSsoSession } from './ssoSteps.ts';

const CREDENTIAL_SOURCES = ['Environment', 'Ec2InstanceMetadata', 'EcsContainer'];

/** Tells how a profile gets its credentials. The first one of a chain is the one that the user asks for. */
export function inspectLink(
  files: Pick<AwsSharedFiles, 'config'>,
  name: string,
  values: IniSection,
  isFirst: boolean,
): ProfileLink {
  const assumesRole = values.role_arn && (values.source_profile || values.credential_source);
  // As the source of another profile, one that has keys gives those, whatever else it sets.
  if (hasKeys(values) && !(isFirst && assumesRole)) return { steps: [keysStep(name, values)] };
  if (assumesRole) return assumeRole(name, values, isFirst);
  if (values.web_identity_token_file && values.role_arn) {
    const { role_arn: roleArn } = values;
    const detail = `Exchanges the OIDC token file for ${roleArn}.`;
    return { steps: [{ profile: name, kind: 'web-identity', detail, roleArn }] };
  }
  if (values.credential_process) {
    const processExecutable = executableOf(values.credential_process);
    const detail = `Runs the external command “${processExecutable}” and reads JSON credentials from its output.`;
    return { steps: [{ profile: name, kind: 'credential-process', detail, processExecutable }] };
  }
  if (values.sso_session) return inspectSsoSession(files, name, values, values.sso_session);
  if (values.sso_start_url) return inspectLegacySso(name, values);
  if (values.login_session) {
    const detail = 'Uses the console sign-in session created by `aws login` (AWS CLI 2.32+).';
    const { login_session: loginSession } = values;
    return { steps: [{ profile: name, kind: 'aws-login', detail, loginSession }] };
  }
  return nothingUsable(name, values);
}

function hasKeys(values: IniSection): boolean {
  return Boolean(values.aws_access_key_id && values.aws_secret_access_key);
}

function keysStep(profile: string, values: IniSection): ProfileStep {
  const accessKeyIdHint = accessKeyHint(values.aws_access_key_id);
  return values.aws_session_token || values.aws_security_token
    ? {
        profile,
        kind: 'static-session-token',
        detail:
          'Temporary access keys and a session token stored in the file. They stop working when the session expires and are not refreshed automatically.',
        accessKeyIdHint,
      }
    : {
        profile,
        kind: 'static-keys',
        detail: 'Long-term IAM user access keys stored in the file.',
        accessKeyIdHint,
      };
}

/** As much of an access key id as may be shown. */
export function accessKeyHint(accessKeyId: string | undefined): string | undefined {
  const id = accessKeyId?.trim();
  if (!id) return undefined;
  return id.length < 8 ? '[redacted]' : `${id.slice(0, 4)}…${id.slice(-4)}`;
}

function assumeRole(name: string, values: IniSection, isFirst: boolean): ProfileLink {
  const { role_arn: roleArn, mfa_serial: mfaSerial, duration_seconds: duration } = values;
  const { source_profile: sourceProfile, credential_source: credentialSource } = values;
  const seconds = Number.parseInt(duration ?? '', 10);
  const durationSeconds = Number.isNaN(seconds) ? undefined : seconds;
  const withCode = mfaSerial ? ' with an MFA code' : '';
  const from = sourceProfile ? `profile “${sourceProfile}”` : credentialSource;
  const step: ProfileStep = {
    profile: name,
    kind: 'assume-role',
    detail: `Assumes ${roleArn}${withCode} using ${from}.`,
    roleArn,
    mfaSerial,
    sourceProfile,
    credentialSource,
    durationSeconds,
  };
  const issues: string[] = [];
  if (sourceProfile && credentialSource)
    issues.push(`Profile “${name}” sets both source_profile and credential_source; set only one.`);
  if (seconds < 900 || seconds > 43200)
    issues.push(`duration_seconds=${seconds} on “${name}” is outside 900–43200 and will be rejected by STS.`);
  if (seconds > 3600 && !isFirst)
    issues.push(`Role chaining limits sessions to 1 hour; duration_seconds on “${name}” is capped by AWS.`);
  if (credentialSource) {
    if (!CREDENTIAL_SOURCES.includes(credentialSource))
      issues.push(
        `credential_source “${credentialSource}” on “${name}” must be Environment, Ec2InstanceMetadata, or EcsContainer.`,
      );
    return { steps: [step], issues };
  }
  if (sourceProfile !== name) return { steps: [step], issues, source: sourceProfile };
  if (hasKeys(values)) return { steps: [step, keysStep(name, values)], issues };
  issues.push(`Profile “${name}” uses itself as source_profile without static keys.`);
  return { steps: [step], issues };
}

/** The file name of a command's program. The rest may hold secrets, as may variables that are set before it. */
export function executableOf(command: string): string {
  const [, quoted, single, plain = ''] =
    /^(?:\w+=(?:"[^"]*"|'[^']*'|[^\s"'])*\s+)*(?:"([^"]*)"|'([^']*)'|(\S*))/.exec(command.trim()) ?? [];
  return win32.basename(quoted ?? single ?? plain);
}

function nothingUsable(name: string, values: IniSection): ProfileLink {
  const issues: string[] = [];
  if (values.aws_access_key_id && !values.aws_secret_access_key)
    issues.push(`Profile “${name}” has aws_access_key_id but no aws_secret_access_key.`);
  if (values.role_arn)
    issues.push(`Profile “${name}” has role_arn but no source_profile or credential_source.`);
  const detail = 'No access keys, role, SSO, login session, or credential_process is configured.';
  return { steps: [{ profile: name, kind: 'unresolvable', detail }], issues };
}
