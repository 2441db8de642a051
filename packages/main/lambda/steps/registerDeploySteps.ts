/*
 * Connects the deploy step requests to the functions that carry them out. Each handler goes
 * through one shared wrapper, which holds the AWS clients for the region asked for, checks the
 * names and turns what the work returns or throws into a reply. Steps keep no state between them,
 * so the caller has to pass on what a later step needs, such as a statement id.
 */
import { deployStepRequests } from '@corvane/bridge/lambda/deploySteps.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import { type HeldAws, holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { deployFunction } from './deployFunction.ts';
import { createExecutionRole, deleteExecutionRole } from './executionRole.ts';

/** Answers requests that do a single step of a deploy. */
export function registerDeploySteps(requests: RequestRegistry, services: LambdaServices): void {
  // The checks run inside answerCoded, so a bad name becomes a failed reply like an error from AWS
  // does, and the work never starts.
  const answer = <Result extends object>(
    { region, ...names }: { region: string; functionName?: string; roleName?: string; bucketName?: string },
    work: (aws: HeldAws) => Promise<Result>,
  ) =>
    answerCoded('AWS gave no reason.', async () => {
      const aws = holdAws(services, region);
      // The role name counts only if there is no function name at all. A blank function name is
      // not replaced by it and fails.
      requireInput(isFilled(names.functionName ?? names.roleName), 'A name is required');
      // Several steps have no bucket, so only a name that was given is checked.
      if (names.bucketName !== undefined) requireBucketName(names.bucketName);
      return await work(aws);
    });

  registerHandlers(
    requests,
    deployStepRequests,
  )(
    logged<typeof deployStepRequests>({
      lambdaBuilderCreateExecutionRole: (asked) =>
        answer(asked, async (aws) => createExecutionRole(await aws.iam(), asked)),

      lambdaBuilderDeleteExecutionRole: (asked) =>
        answer(asked, async (aws) => {
          await deleteExecutionRole(await aws.iam(), asked);
          // Nothing to tell beyond the success, but the wrapper needs an object to answer with.
          return {};
        }),

      // The path of Python belongs to this installation. Set after the spread, it wins over
      // anything of that name in the request.
      lambdaBuilderDeployFunction: (asked) =>
        answer(asked, (aws) => deployFunction(aws, { ...asked, pythonPath: services.pythonPath })),

      lambdaBuilderDeleteFunction: (asked) =>
        answer(asked, async (aws) => {
          await (await aws.lambda()).deleteFunction({ FunctionName: asked.functionName });
          return {};
        }),

      lambdaBuilderAddS3Permission: (asked) =>
        answer(asked, async (aws) => {
          const { functionName, bucketName, accountId, region } = asked;
          // The time keeps ids apart, as Lambda refuses a statement id that the function's policy
          // already has. The id is returned because removal needs it.
          const statementId = `S3Invoke-${bucketName}-${Date.now()}`;
          const lambda = await aws.lambda();
          // A bucket ARN names no account, so the account is given as well. Otherwise a bucket of
          // the same name in other hands could call the function.
          await lambda.addPermission({
            FunctionName: functionName,
            StatementId: statementId,
            Action: 'lambda:InvokeFunction',
            Principal: 's3.amazonaws.com',
            SourceArn: toBucketArn(bucketName, partitionOf(region)),
            SourceAccount: accountId,
          });
          return { statementId };
        }),

      lambdaBuilderRemoveS3Permission: (asked) =>
        answer(asked, async (aws) => {
          const { functionName: FunctionName, statementId: StatementId } = asked;
          await (await aws.lambda()).removePermission({ FunctionName, StatementId });
          return {};
        }),
    }),
  );
}
