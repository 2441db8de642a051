import type { AwsCredentialIdentity } from '@aws-sdk/types';
import { startProgram } from '../../code-runner/index.ts';
import { complaintOf, explainExpiry } from './complaint.ts';

const incomplete = 'aws configure export-credentials returned incomplete credentials';

/** Has the AWS CLI hand out the keys of the login that the environment leads it to, renewed where needed. */
export async function exportCliCredentials(
  program: string,
  env: NodeJS.ProcessEnv,
): Promise<AwsCredentialIdentity> {
  const result = await startProgram({
    program,
    args: ['configure', 'export-credentials', '--format', 'process'],
    env,
    timeLimit: 15_000,
    outputLimit: 65_536,
  }).finished;
  if (result.outcome !== 'succeeded')
    throw new Error(explainExpiry(complaintOf(result, 'AWS CLI credential export')));
  const { AccessKeyId, SecretAccessKey, SessionToken, Expiration } = parse(result.stdout);
  if (!AccessKeyId || !SecretAccessKey) throw new Error(incomplete);
  const expiration = new Date(Expiration ?? Number.NaN);
  return {
    accessKeyId: AccessKeyId,
    secretAccessKey: SecretAccessKey,
    ...(SessionToken && { sessionToken: SessionToken }),
    ...(!Number.isNaN(expiration.getTime()) && { expiration }),
  };
}

function parse(text: string): Record<string, string | undefined> {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    // The parser's message would quote the keys.
    throw new Error(incomplete);
  }
}
