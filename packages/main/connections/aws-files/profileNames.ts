import { unquote } from './sharedFiles.ts';

/** Whether a profile of this name may be made or deleted. */
export function validateAwsProfileName(name: unknown): { valid: true } | { valid: false; error: string } {
  const refuse = (error: string) => ({ valid: false, error }) as const;
  if (typeof name !== 'string' || name === '') return refuse('Profile name is required.');
  if (name.length > 128) return refuse('Profile name must be 128 characters or fewer.');
  if (!/^[\w.-](?:[\w .-]*[\w.-])?$/.test(name))
    return refuse(
      'Profile name contains invalid characters. Use letters, numbers, internal spaces, hyphens, underscores, or periods.',
    );
  return { valid: true };
}

/** The header of a profile's section in the config file. Fails for a name that no profile may have. */
export function formatAwsConfigProfileSection(profileName: string): string {
  const name = validateAwsProfileName(profileName);
  if (!name.valid) throw new Error(name.error);
  if (profileName === 'default') return profileName;
  return profileName.includes(' ') ? `profile "${profileName}"` : `profile ${profileName}`;
}

/** The profile that a section of the config file is for, going by its header. */
export function profileNameFromAwsConfigSection(header: string): string {
  return header === 'default' ? header : unquote(header.replace(/^profile /, ''));
}
