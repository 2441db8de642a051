import type { S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import type { LambdaCodeConfig } from '../lambdaCodeConfig.ts';

/** What of a function its handler depends on. */
export type HandlerTemplateOptions = Pick<
  LambdaCodeConfig,
  'functionName' | 'bucketName' | 'region' | 'enablePowertools' | 'enableXray'
>;

/** What the handlers do, as it stands in their files. What is the same in all of a language comes before that. */
const programs: Record<string, string> = import.meta.glob('./programs/*/*', {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** The program for a kind of events, with Powertools or without, in the language that has this ending. */
export function programFor(
  category: S3EventCategoryId,
  { enablePowertools = true }: HandlerTemplateOptions,
  language: 'node' | 'python',
): string {
  const variant = enablePowertools ? 'powertools' : 'plain';
  return programs[`./programs/${language}/${category}.${variant}.${language === 'node' ? 'ts' : 'py'}`]!;
}
