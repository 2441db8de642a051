/** Whether a text has the form of an AWS Region's name, such as "eu-west-1" or "us-gov-west-1". */
export function isAwsRegionName(region: unknown): region is string {
  return typeof region === 'string' && /^[a-z]{2,}(-[a-z0-9]+)+-\d+$/.test(region);
}

/** Throws the sentence for the user unless the text can be an AWS Region. */
export function checkAwsRegionName(region: string): void {
  if (!isAwsRegionName(region)) throw new Error(`Invalid AWS region: ${region}`);
}
