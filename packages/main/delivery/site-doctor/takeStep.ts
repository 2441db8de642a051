/*
 * Carries out a single step of a fix, on CloudFront or on S3 depending on its kind. What a step
 * produces is written into the shared Made object, where later steps find it, so steps must run
 * one after another in their planned order. A control has to be created before the distribution
 * update that refers to it, because its id is unknown while the fix is being planned.
 */
import type { CloudFront, DistributionConfig } from '@aws-sdk/client-cloudfront';
import type { S3Client } from '@aws-sdk/client-s3';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { policySetting, publicAccessBlockSetting } from '../../permissions/index.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import { updateDistribution } from '../cloudfront/distributions.ts';
import { createOriginAccessControl } from '../cloudfront/originAccessControls.ts';
import { newControl, type Step } from './site.ts';

/** What the steps of a fix have made, for those that come after them. */
export interface Made {
  /**
   * Replaced after each distribution update, since the former value no longer matches and a
   * further update would be refused.
   */
  eTag: string;
  createdOacId?: string;
  functionArn?: string;
}

export interface Doctor {
  cloudFront: CloudFront;
  s3: S3Client;
  distributionId: string;
}

export async function takeStep({ cloudFront, s3, distributionId }: Doctor, step: Step, made: Made) {
  // The settings take a function that gives the client; here it is the same client whatever the
  // bucket.
  const client = () => s3;
  switch (step.kind) {
    case 'create-origin-access-control': {
      const description = `Lets ${distributionId} read ${step.bucketName}`;
      made.createdOacId = (await createOriginAccessControl(cloudFront, { name: step.name, description })).id;
      break;
    }
    case 'put-bucket-policy': {
      const { seen, policy: wanted, bucketName } = step;
      // Passes on the policy that the diagnosis saw together with the wanted one, rather than
      // reading a new starting point here.
      await replaceSeen(policySetting(client, bucketName), () => ({ seen, wanted }));
      break;
    }
    case 'put-public-access-block': {
      const { seen, wanted, bucketName } = step;
      await replaceSeen(publicAccessBlockSetting(client, bucketName), () => ({ seen, wanted }));
      break;
    }
    case 'publish-function':
      made.functionArn = await publishFunction(cloudFront, step);
      break;
    case 'update-distribution': {
      const config = withControl(step.config, made.createdOacId);
      made.eTag = (
        await updateDistribution(cloudFront, { id: distributionId, config, eTag: made.eTag })
      ).eTag;
    }
  }
}

/**
 * Puts the real id in place of the newControl marker. Origins with any other id pass through
 * unchanged, so a configuration without the marker keeps its origins whatever id is.
 */
function withControl(config: DistributionConfig, id: string | undefined): DistributionConfig {
  const Items = config.Origins?.Items?.map((origin) =>
    origin.OriginAccessControlId === newControl ? { ...origin, OriginAccessControlId: id } : origin,
  );
  return { ...config, Origins: { Quantity: config.Origins?.Quantity, Items } };
}

/** Also goes on with one that an earlier try has left, but replaces none with other code. */
async function publishFunction(
  cloudFront: CloudFront,
  { name: Name, code }: Extract<Step, { kind: 'publish-function' }>,
): Promise<string> {
  const IfMatch = await createFunction(cloudFront, Name, code);
  // Publishing needs the ETag of the development stage, whether the function was just created or
  // found.
  const { FunctionSummary } = await cloudFront.publishFunction({ Name, IfMatch });
  return FunctionSummary?.FunctionMetadata?.FunctionARN ?? '';
}

async function createFunction(
  cloudFront: CloudFront,
  Name: string,
  code: string,
): Promise<string | undefined> {
  try {
    const { ETag } = await cloudFront.createFunction({
      Name,
      FunctionConfig: { Comment: 'Shows the pages of folders', Runtime: 'cloudfront-js-2.0' },
      FunctionCode: new TextEncoder().encode(code),
    });
    return ETag;
  } catch (error) {
    // Only a name already taken is handled here; any other failure goes to the caller.
    if (!hasCode(error, 'FunctionAlreadyExists')) throw error;
    // Reads the development stage because its ETag is the one that publishing is matched against.
    const found = await cloudFront.getFunction({ Name, Stage: 'DEVELOPMENT' });
    if (new TextDecoder().decode(found.FunctionCode) === code) return found.ETag;
    throw codedError(
      'FunctionAlreadyExists',
      `There is a function ${Name} with other code, which Corvane does not replace.`,
    );
  }
}
