import type { AnnotationTableConfiguration } from '@aws-sdk/client-s3';
import { requireInput } from '../../requests/inputs.ts';

const roleArnPattern = /^arn:(aws|aws-cn|aws-us-gov):iam::\d{12}:role\/[\w+=,.@/-]{1,512}$/;

/** What S3 is told of the table of annotations. The role is for its own reading of them. */
export function annotationTable(enabled: boolean, roleArn: unknown): AnnotationTableConfiguration {
  const role = String(roleArn ?? '');
  const trimmed = role.trim();
  requireInput(
    !role || roleArnPattern.test(trimmed),
    'Enter a valid IAM role ARN (arn:aws:iam::123456789012:role/name)',
  );
  return {
    ConfigurationState: enabled ? 'ENABLED' : 'DISABLED',
    ...(enabled && role && { Role: trimmed }),
  };
}
