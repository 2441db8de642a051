import { functionPlaceOf } from '../functionPlace.ts';

/** What a queue or a topic is called. */
export const arnResourceName = (arn: string) => arn.split(':').at(-1) || 'Unknown';

/** What a function is called, with the version or the alias that is meant. */
export function lambdaNameFromArn(arn: string): string {
  const { name, qualifier } = functionPlaceOf(arn);
  return (qualifier ? `${name}:${qualifier}` : name) || 'Unknown';
}
