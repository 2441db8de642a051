import type { LambdaBuilderForm } from './lambdaBuilderForm.ts';

/** The variables that the user has named. Of two with one name, the later counts. */
export function environmentOf({
  environment,
}: Pick<LambdaBuilderForm, 'environment'>): Record<string, string> {
  const named = environment.map(({ key, value }) => [key.trim(), value] as const);
  return Object.fromEntries(named.filter(([key]) => key));
}
