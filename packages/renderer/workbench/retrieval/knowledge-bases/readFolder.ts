/** Reads the address of a folder, such as s3://manuals/pumps/; nothing when it is none. */
export function readFolder(address: string): { bucketName: string; prefix: string } | undefined {
  const [, bucketName, path = ''] = /^s3:\/\/([^/]+)(?:\/(.*))?$/s.exec(address.trim()) ?? [];
  // Without its end, "docs" would also stand for "docs-old".
  return bucketName ? { bucketName, prefix: path.replace(/([^/])$/, '$1/') } : undefined;
}

/** A name that Bedrock takes, after the folder or else its bucket. */
export function nameOfFolder(address: string): string {
  const { bucketName = '', prefix = '' } = readFolder(address) ?? {};
  const name = prefix.split('/').at(-2) || bucketName;
  return name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^a-z\d]+/gi, '-')
    .slice(0, 50)
    .replace(/^-|-$/g, '');
}

/** Why Bedrock would refuse the name of a knowledge base; nothing when it takes it. */
export function nameFault(name: string): string | undefined {
  return /^([a-z\d][_-]?){1,100}$/i.test(name.trim())
    ? undefined
    : 'Use letters and digits, with single hyphens or underscores between them.';
}
