import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { IAM } from '@aws-sdk/client-iam';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { S3Client } from '@aws-sdk/client-s3';
import type { SQS } from '@aws-sdk/client-sqs';
import type { SSM } from '@aws-sdk/client-ssm';
import type { STS } from '@aws-sdk/client-sts';
import { checkAwsRegionName, isSameOwner } from '../../connections/index.ts';
import type { LambdaServices } from '../serviceClients.ts';

/** What a deploy speaks to, in the Region of its function and for who has begun it. */
export interface DeployClients {
  lambda: Lambda;
  iam: IAM;
  s3: S3Client;
  sts: STS;
  ssm: SSM;
  eventBridge: EventBridge;
  sqs: SQS;
}

/**
 * The clients of who is signed in now. They stay theirs, so that a deploy can take back what it has made also after a switch to
 * another account; `renew` takes up renewed keys of the same sign-in.
 */
export async function deployClients(
  services: LambdaServices,
  region: string,
): Promise<DeployClients & { renew: () => Promise<void> }> {
  const { aws, clients, identity } = services;
  checkAwsRegionName(region);
  const owner = identity.currentOwner();
  if (!owner) throw new Error('No credentials');
  const take = async (): Promise<DeployClients> => {
    const [lambda, iam, sts, ssm, eventBridge, sqs] = await Promise.all([
      aws.lambda(region),
      aws.iam(region),
      aws.sts(region),
      aws.ssm(region),
      aws.eventBridge(region),
      aws.sqs(region),
    ]);
    return { lambda, iam, s3: clients.getClient(region), sts, ssm, eventBridge, sqs };
  };
  const isStillSignedIn = () => isSameOwner(owner, identity.currentOwner());
  const held = {
    ...(await take()),
    async renew() {
      if (!isStillSignedIn()) return;
      const renewed = await take();
      if (isStillSignedIn()) Object.assign(held, renewed);
    },
  };
  // Loading takes a moment, in which somebody else may have signed in.
  if (!isStillSignedIn()) throw new Error('AWS session changed. Try again.');
  return held;
}
