/** Whether a text has the form of an AWS Region's name, such as "eu-west-1" or "us-gov-west-1". */
export function isAwsRegionName(region: unknown): region is string {
  return typeof region === 'string' && /^[a-z]{2,}(-[a-z0-9]+)+-\d+$/.test(region);
}
