/** Whether a command can create, modify or delete anything at AWS. `args` begin with its service and operation. */
export function isMutatingAwsCliCommand(service: string, operation: string, args: string[]): boolean {
  const name = operation.toLowerCase();
  if (service !== 's3')
    return (
      !/^(get|list|head|describe)-/.test(name) && !(service === 's3api' && name === 'select-object-content')
    );
  if (name === 'cp' || name === 'sync') {
    const { fromS3, toS3 } = findCopyEnds(args);
    return toS3 || !fromS3;
  }
  return name !== 'ls' && name !== 'presign';
}

/**
 * Whether `aws s3 cp`, `mv` or `sync` may read from S3, and write to it. An option before the paths may be a switch or
 * take the next word, so what could be either end counts as both.
 */
export function findCopyEnds(args: string[]): { fromS3: boolean; toS3: boolean } {
  const words = args.slice(2);
  // For the AWS CLI "-", "-1" and "--my file" are local paths, and so is anything after "--".
  const mayBePath = (word: string) => !/^--\S+$/.test(word);
  const first = words.findIndex(mayBePath);
  const last = words.findLastIndex(mayBePath);
  const onS3 = words.flatMap((word, index) => (word.startsWith('s3://') ? index : []));
  return {
    fromS3: onS3.some((index) => index < last && (index === 0 || words[0]!.startsWith('--'))),
    toS3: onS3.some((index) => index > first),
  };
}
