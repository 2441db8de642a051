/*
 * Builds real AWS clients whose commands are answered by a function instead of the network. Code
 * that takes deploy clients thus runs unchanged on them, down to rejected promises for errors.
 */
import type { Client } from '@smithy/types';
import type { DeployClients } from '../deployClients.ts';
import type { AnswerLocally } from './localAccount.ts';

/** Clients that send nothing: each command is answered on the spot. */
export async function localClients(region: string, answer: AnswerLocally): Promise<DeployClients> {
  // Loaded on demand and side by side, so that the SDKs cost nothing until a rehearsal asks for
  // them.
  const [{ Lambda }, { IAM }, { S3Client }, { STS }, { SSM }, { EventBridge }, { SQS }] = await Promise.all([
    import('@aws-sdk/client-lambda'),
    import('@aws-sdk/client-iam'),
    import('@aws-sdk/client-s3'),
    import('@aws-sdk/client-sts'),
    import('@aws-sdk/client-ssm'),
    import('@aws-sdk/client-eventbridge'),
    import('@aws-sdk/client-sqs'),
  ]);
  const settings = { region, credentials: { accessKeyId: 'local', secretAccessKey: 'local' } };
  // biome-ignore lint/suspicious/noExplicitAny: the clients of all AWS services, whatever they take and answer.
  const local = <Local extends Pick<Client<any, any, any>, 'middlewareStack'>>(client: Local): Local => {
    // The handler ignores the next one, so nothing is serialized, signed or sent. GetRoleCommand
    // is answered as GetRole, and what the answer throws rejects the command, as the inner
    // function is async.
    client.middlewareStack.add(
      (_next, { commandName = '' }) =>
        async ({ input }) => ({
          output: { $metadata: {}, ...answer(commandName.replace(/Command$/, ''), input) },
          response: {},
        }),
      { name: 'corvaneAnswerLocally', step: 'initialize', priority: 'high' },
    );
    return client;
  };
  return {
    lambda: local(new Lambda(settings)),
    iam: local(new IAM(settings)),
    s3: local(new S3Client(settings)),
    sts: local(new STS(settings)),
    ssm: local(new SSM(settings)),
    eventBridge: local(new EventBridge(settings)),
    sqs: local(new SQS(settings)),
  };
}
