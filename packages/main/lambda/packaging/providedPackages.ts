/** Whether a package need not be in the archive, as AWS has it there already. The same for the Powertools with their layer. */
export function isRuntimeProvidedNodePackage(name: string, powertoolsLayer = false): boolean {
  return /^@(aws-sdk|smithy)\//.test(name) || (powertoolsLayer && name.startsWith('@aws-lambda-powertools/'));
}

export function isRuntimeProvidedPythonPackage(name: string, powertoolsLayer = false): boolean {
  const plain = name.toLowerCase().replaceAll('_', '-');
  return (
    ['boto3', 'botocore', 's3transfer', 'jmespath'].includes(plain) ||
    (powertoolsLayer && plain.startsWith('aws-lambda-powertools'))
  );
}
