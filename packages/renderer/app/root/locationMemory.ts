const most = 500;

/** The folder last seen in each bucket, by connection; the newest last. */
const paths = new Map<string, string>();

const keyOf = (profileKey: string, bucket: string) => `${profileKey}\0${bucket}`;

/** Names a connection: two of them can have buckets of the same name. */
export function locationProfileKey(profileName: string, endpointUrl = ''): string {
  return `profile:${profileName.trim() || 'default'}|${endpointUrl.trim()}`;
}

/** Keeps the folder for the next visit to the bucket. The oldest of more than 500 is forgotten. */
export function rememberLastLocation(profileKey: string, bucket: string, path: string): void {
  const key = keyOf(profileKey, bucket);
  paths.delete(key);
  paths.set(key, path);
  if (paths.size > most) paths.delete(paths.keys().next().value!);
}

/** The folder last seen in the bucket, or its root. */
export function recallLastLocation(profileKey: string, bucket: string): string {
  return paths.get(keyOf(profileKey, bucket)) ?? '';
}
