/*
 * Judges by headers and body whether a request must be refused because of its ACL; undefined means
 * nothing speaks against it. Ownership controls are checked the other way round, against the ACL
 * that the bucket has already. Both ask moto anew each time and keep nothing, and a question that
 * fails refuses nothing by itself.
 */
import { GetBucketAclCommand, GetBucketOwnershipControlsCommand, type S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { blockedBy } from './publicAccess.ts';

/** Refuses ACLs where a bucket has none, and public ones where they are blocked: moto takes any. */
export async function refuseAcl(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  const { operation = '', bucket: Bucket, headers } = request;
  if (!Bucket || operation === 'CreateBucket') return undefined;
  if (operation === 'PutBucketOwnershipControls') return await refuseOwnership(request, body, moto);

  const canned = headers['x-amz-acl'] ?? '';
  const grants = Object.entries(headers).flatMap(([name, to]) => (name.startsWith('x-amz-grant-') ? to : []));
  // Only these two operations carry an ACL as their body; an object's own bytes must not be read
  // as one.
  const list = /^Put(Bucket|Object)Acl$/.test(operation) ? body : '';
  if (!canned && !grants.length && !list) return undefined;

  const controls = await moto.send(new GetBucketOwnershipControlsCommand({ Bucket })).catch(() => undefined);
  const isOff = controls?.OwnershipControls?.Rules?.[0]?.ObjectOwnership === 'BucketOwnerEnforced';
  const isOwners = canned === 'bucket-owner-full-control' || (list && isOwnersAlone(list));
  if (isOff && !isOwners)
    return errorReply(request, {
      status: 400,
      code: 'AccessControlListNotSupported',
      message: 'The bucket does not allow ACLs',
    });

  // Joined in this order, the canned name comes first, where the anchored half finds public-read.
  // A global group may stand anywhere in the grants or the body.
  const isPublic = /^(public|authenticated)-|groups\/global\//.test(`${canned}${grants}${list}`);
  return isPublic ? await blockedBy('BlockPublicAcls', request, moto) : undefined;
}

/** A bucket whose ACL gives something to others cannot do without ACLs. */
async function refuseOwnership(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  if (!body.includes('BucketOwnerEnforced')) return undefined;
  const acl = await moto.send(new GetBucketAclCommand({ Bucket: request.bucket })).catch(() => undefined);
  // A grantee without an ID, such as a group, differs from the owner as well.
  if (!acl?.Grants?.some(({ Grantee }) => Grantee?.ID !== acl.Owner?.ID)) return undefined;
  return errorReply(request, {
    status: 400,
    code: 'InvalidBucketAclWithObjectOwnership',
    message: "Bucket cannot have ACLs set with ObjectOwnership's BucketOwnerEnforced setting",
  });
}

function isOwnersAlone(list: string): boolean {
  // The set counts an ID once: owner a and grantee a give size 1, a further grantee b gives 2. A
  // list without IDs gives 0 and so is not the owner's alone.
  const accounts = new Set(list.match(/<ID>.*?</g));
  return accounts.size === 1 && !/<(URI|EmailAddress)>|<Permission>(?!FULL_CONTROL)/.test(list);
}
