/** Why S3 Vectors would refuse a name for a vector bucket or an index; nothing when it takes it. */
export function vectorNameFault(name: string): string | undefined {
  return /^[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/.test(name.trim())
    ? undefined
    : 'Use 3 to 63 small letters, digits, hyphens and dots, with a letter or a digit at both ends.';
}
