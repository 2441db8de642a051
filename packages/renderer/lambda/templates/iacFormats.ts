/**
 * Ties each export format to its label and file name. An unknown format gets 'template.yaml'
 * instead of an error, and since two formats share that name, a file name does not tell which
 * format it came from.
 */
export type IacFormatId = 'cdk-typescript' | 'sam-yaml' | 'cloudformation-yaml' | 'cloudformation-json';

/** What a function with its trigger can be exported as. */
export const IAC_FORMATS: readonly { id: IacFormatId; label: string; fileName: string }[] = [
  { id: 'cdk-typescript', label: 'CDK (TypeScript)', fileName: 'stack.ts' },
  { id: 'sam-yaml', label: 'SAM', fileName: 'template.yaml' },
  { id: 'cloudformation-yaml', label: 'CloudFormation (YAML)', fileName: 'template.yaml' },
  { id: 'cloudformation-json', label: 'CloudFormation (JSON)', fileName: 'template.json' },
];

export function iacFileNameFor(format: string): string {
  return IAC_FORMATS.find(({ id }) => id === format)?.fileName ?? 'template.yaml';
}
