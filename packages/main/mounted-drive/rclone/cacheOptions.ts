/*
 * Turns the user's partial cache wishes into complete options, and those into arguments for
 * rclone. The validator fills in defaults and rounds; the builder checks no ranges, so what it is
 * given should have passed the validator first.
 */
import type { CacheMode, CacheOptions } from '@corvane/bridge/mounted-drive/drives.ts';

/** Checks what the user wants to keep of a drive on this computer. The message of a refusal is for the user. */
export function validateVirtualDriveCacheOptions(
  input: Partial<CacheOptions>,
  readOnly = true,
): CacheOptions {
  const cacheMode: CacheMode = input.cacheMode ?? (readOnly ? 'off' : 'writes');
  if (!['off', 'writes', 'full'].includes(cacheMode))
    throw new Error('Cache mode must be off, writes, or full');
  if (cacheMode === 'writes' && readOnly) throw new Error('Write caching requires a read/write mount');
  const size = Number(input.cacheMaxSizeMiB ?? 10_240);
  // The range is negated so that NaN fails as well: "much" becomes NaN, for which both comparisons
  // are false. Rounding comes after the check, so 128.4 is accepted and kept as 128.
  if (!(size >= 128 && size <= 1_048_576)) throw new Error('Cache size must be between 128 MiB and 1 TiB');
  const age = Number(input.cacheMaxAgeHours ?? 168);
  if (!(age >= 1 && age <= 8760)) throw new Error('Cache age must be between 1 hour and 1 year');
  return {
    cacheMode,
    persistCache: cacheMode !== 'off' && input.persistCache === true,
    cacheMaxSizeMiB: Math.round(size),
    cacheMaxAgeHours: Math.round(age),
  };
}

export function buildVirtualDriveCacheArgs(options: CacheOptions, cacheFolder: string | undefined): string[] {
  // Without a cache no folder is needed, so this has to come before the check for one.
  if (options.cacheMode === 'off') return ['--vfs-cache-mode', 'off'];
  if (!cacheFolder) throw new Error('A cache directory is required when caching is enabled');
  return [
    ...['--vfs-cache-mode', options.cacheMode],
    ...['--cache-dir', cacheFolder],
    ...['--vfs-write-back', '5s'],
    ...['--vfs-cache-max-size', `${options.cacheMaxSizeMiB}M`],
    ...['--vfs-cache-max-age', `${options.cacheMaxAgeHours}h`],
  ];
}
