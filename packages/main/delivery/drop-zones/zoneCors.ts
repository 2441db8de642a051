/*
 * Checks, adds and removes the CORS rule that lets a browser page send files to a bucket. The rule
 * is recognised by its ID alone, and the bucket's other rules are written back along with each
 * change.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { RemovedRule } from '@corvane/bridge/delivery/dropZones.ts';
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import { corsSetting } from '../../permissions/index.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';

const ruleName = 'mirelo-dropzones';

/** Whether pages from anywhere may send forms to a bucket. */
export async function allowsUploads(client: () => S3Client, bucketName: string): Promise<boolean> {
  // Any rule counts here, whoever made it, but only with the origin * itself. A rule for a list of
  // named origins gives false.
  const rules = await corsSetting(client, bucketName).read();
  return rules.some(
    ({ AllowedMethods = [], AllowedOrigins = [] }) =>
      AllowedMethods.some((method) => method.toUpperCase() === 'POST') && AllowedOrigins.includes('*'),
  );
}

/** Lets pages from these origins, or from anywhere, send forms to a bucket. All other rules stay. */
export async function allowUploads(
  client: () => S3Client,
  bucketName: string,
  allowedOrigins: string[] = ['*'],
): Promise<void> {
  const rule: CorsRule = {
    ID: ruleName,
    AllowedMethods: ['POST', 'GET', 'HEAD'],
    AllowedOrigins: allowedOrigins,
    AllowedHeaders: ['*'],
    ExposeHeaders: ['ETag'],
    MaxAgeSeconds: 3000,
  };
  // Drops an earlier rule of the same ID first, so calling this again replaces it instead of
  // adding a second.
  await replaceSeen(corsSetting(client, bucketName), (found) => ({
    seen: found,
    wanted: [...found.filter(isOther), rule],
  }));
}

/** Takes that rule away again. */
export async function forbidUploads(client: () => S3Client, bucketName: string): Promise<RemovedRule> {
  const setting = corsSetting(client, bucketName);
  const seen = await setting.read();
  if (!seen.length) return { removed: false, reason: 'No CORS configuration on bucket' };
  const left = seen.filter(isOther);
  if (left.length === seen.length) return { removed: false, reason: `${ruleName} rule not found` };
  // S3 takes no configuration without rules, so undefined stands for none left. Of three rules two
  // stay; if ours was the only one, deletedAll is true.
  await replaceSeen(setting, () => ({ seen, wanted: left.length ? left : undefined }));
  return { removed: true, deletedAll: !left.length };
}

const isOther = ({ ID }: CorsRule) => ID !== ruleName;
