/** Regions with a longer name, such as those of GovCloud, have no browser login. */
export function isValidAwsRegion(region: unknown): region is string {
  return typeof region === 'string' && /^[a-z]{2}-[a-z]+-\d+$/.test(region);
}

/** Throws the sentence for the user unless the browser login can use the Region. */
export function checkAwsRegion(region: unknown): asserts region is string {
  if (!region) throw new Error('Region is required');
  if (!isValidAwsRegion(region)) throw new Error(`Invalid AWS region: ${region}`);
}
