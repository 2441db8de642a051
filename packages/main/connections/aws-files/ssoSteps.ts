/*
 * Describes the IAM Identity Center step of a profile, for both ways of configuring it. Each
 * function returns a single step together with the issues found, as sentences for the user.
 * Nothing throws on an incomplete profile: the step is returned with whatever values there are,
 * and the issues say what is missing.
 */
import type { IniSection } from './ini.ts';
import type { ProfileLink } from './profileLink.ts';
import type { AwsSharedFiles } from './sharedFiles.ts';

/** A profile that signs in through a session, which several profiles can share. */
export function inspectSsoSession(
  files: Pick<AwsSharedFiles, 'config'>,
  name: string,
  values: IniSection,
  session: string,
): ProfileLink {
  const { sso_account_id: ssoAccountId, sso_role_name: ssoRoleName } = values;
  // The session name may stand in the header bare or in double quotes; the bare form wins if both
  // exist.
  const section = files.config.get(`sso-session ${session}`) ?? files.config.get(`sso-session "${session}"`);
  const issues: string[] = [];
  if (!section)
    issues.push(`sso_session “${session}” referenced by “${name}” has no [sso-session ${session}] section.`);
  // Without a section only its absence is reported, not each key as well. A key that is there but
  // empty counts as missing.
  for (const key of ['sso_start_url', 'sso_region'])
    if (section && !section[key]) issues.push(`[sso-session ${session}] is missing ${key}.`);
  return {
    steps: [
      {
        profile: name,
        kind: 'sso',
        detail: `Signs in through IAM Identity Center session “${session}” and requests role ${ssoRoleName || '?'} in account ${ssoAccountId || '?'}. Tokens refresh automatically until the session ends.`,
        ssoSession: session,
        ssoStartUrl: section?.sso_start_url,
        ssoRegion: section?.sso_region,
        ssoAccountId,
        ssoRoleName,
      },
    ],
    issues: [...issues, ...missingRole(name, values)],
  };
}

/** A profile that names its portal itself, as before there were sessions. */
export function inspectLegacySso(name: string, values: IniSection): ProfileLink {
  // The portal's address and region come from the profile's own values here, so no other section
  // is looked up.
  return {
    steps: [
      {
        profile: name,
        kind: 'sso-legacy',
        detail:
          'Uses the legacy IAM Identity Center configuration (no refresh token). You must run `aws sso login` again whenever the portal token expires.',
        ssoStartUrl: values.sso_start_url,
        ssoRegion: values.sso_region,
        ssoAccountId: values.sso_account_id,
        ssoRoleName: values.sso_role_name,
      },
    ],
    issues: [
      ...(values.sso_region ? [] : [`Profile “${name}” sets sso_start_url but no sso_region.`]),
      ...missingRole(name, values),
    ],
  };
}

/**
 * Gives one sentence whether one or both values are missing, and an empty list otherwise, so that
 * callers can spread the result.
 */
function missingRole(name: string, values: IniSection): string[] {
  return values.sso_account_id && values.sso_role_name
    ? []
    : [`Profile “${name}” needs sso_account_id and sso_role_name.`];
}
