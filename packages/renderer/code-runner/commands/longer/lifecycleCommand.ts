/*
 * Writes a command that carries one fixed lifecycle rule, in which only the bucket varies.
 */
import type { CliParameters } from '../cliCommandTemplate.ts';
import { bucketOption, continued } from '../parts.ts';

/** Moves what is older than 30 days to a cheaper storage class. */
const rules = `{
    "Rules": [
      {
        "ID": "MoveToIA",
        "Status": "Enabled",
        "Filter": { "Prefix": "" },
        "Transitions": [
          { "Days": 30, "StorageClass": "STANDARD_IA" }
        ]
      }
    ]
  }`;

export function lifecycleCommand(given: CliParameters): string {
  // The rules contain no apostrophe, so plain single quotes hold them together; one added there
  // would end the shell word early.
  return continued(
    'aws s3api put-bucket-lifecycle-configuration',
    bucketOption(given.bucketName),
    `--lifecycle-configuration '${rules}'`,
  );
}
