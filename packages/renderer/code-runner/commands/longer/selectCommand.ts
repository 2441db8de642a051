import type { CliParameters } from '../cliCommandTemplate.ts';
import { bucketOption, continued } from '../parts.ts';
import { sentAsIs, word } from '../quoting.ts';

/** Asks an object for its first rows. They are written into a file, as the AWS CLI prints none. */
export function selectCommand(given: CliParameters): string {
  return continued(
    'aws s3api select-object-content',
    bucketOption(given.bucketName),
    `--key=${word(sentAsIs(given.key || 'data.csv'))}`,
    '--expression "SELECT * FROM s3object s LIMIT 10"',
    '--expression-type SQL',
    `--input-serialization '{"CSV": {"FileHeaderInfo": "USE"}}'`,
    `--output-serialization '{"JSON": {}}'`,
    'output.json',
  );
}
