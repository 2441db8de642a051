/*
 * Closes one kind of public access, chosen by a finding's category. Each fix reads the present
 * state from the server and writes only if something is still open, so a second run answers
 * `nothing_left_to_do` without writing. The public access block and the policy are written through
 * `replaceSeen`, together with the state that the change is based on, while the access control
 * lists are simply overwritten. Errors go to the caller.
 */
import { PutBucketAclCommand, PutObjectAclCommand, type S3Client } from '@aws-sdk/client-s3';
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import type { FixAction } from '@corvane/bridge/security-scan/requests.ts';
import { policySetting, publicAccessBlockSetting, readAcl } from '../../permissions/index.ts';
import { requireInput } from '../../requests/inputs.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import { isPolicyPublic } from '../exposure/isPolicyPublic.ts';
import { readPublicGrants } from '../exposure/objectAcls.ts';
import { protectingFlags } from '../exposure/protectingFlags.ts';
import { publicGrantsIn } from '../exposure/publicGrants.ts';

interface Fix {
  /** From `holdClient`. */
  client: () => S3Client;
  finding: Pick<PiiFinding, 'bucket' | 'key'>;
  /** The policy that the user has agreed to delete. */
  seen: unknown;
}

/** By the categories of findings. Each looks first whether there still is something to close, and answers false if not. */
const fixes: Record<string, { action: FixAction; close(fix: Fix): Promise<boolean> }> = {
  bpa_disabled: {
    action: 'applied_block_public_access',
    async close({ client, finding: { bucket } }) {
      const flags = protectingFlags(client());
      // A bucket without a configuration counts as open, as each flag is then undefined. `setting`
      // may be named before its declaration because it is used only as a type here.
      const isOpen = (block: Awaited<ReturnType<typeof setting.read>>) =>
        flags.some((flag) => !block?.[flag]);
      const setting = publicAccessBlockSetting(client, bucket);
      if (!isOpen(await setting.read())) return false;
      const on = Object.fromEntries(flags.map((flag) => [flag, true]));
      // What was found is spread first, so a flag outside `flags`, such as BlockPublicAcls on a
      // custom endpoint, keeps its value.
      await replaceSeen(setting, (found) => ({ seen: found, wanted: { ...found, ...on } }));
      return true;
    },
  },
  public_bucket_policy: {
    action: 'deleted_bucket_policy',
    async close({ client, finding: { bucket }, seen }) {
      if (!(await isPolicyPublic(client(), bucket))) return false;
      // Required only once the policy has proved to be public still; a finding that is already
      // settled needs no `seen`.
      requireInput(typeof seen === 'string', 'The policy must be shown before it is deleted.');
      // `seen` is the text that the user agreed to, not one read just now.
      await replaceSeen(policySetting(client, bucket), () => ({ seen, wanted: null }));
      return true;
    },
  },
  public_bucket_acl: {
    action: 'set_bucket_acl_private',
    async close({ client, finding: { bucket } }) {
      const { grants } = await readAcl(client(), bucket);
      if (!publicGrantsIn(grants).length) return false;
      // The canned ACL replaces the whole list, so grants to single accounts go as well, not only
      // the public ones.
      await client().send(new PutBucketAclCommand({ Bucket: bucket, ACL: 'private' }));
      return true;
    },
  },
  public_object_acl: {
    action: 'set_object_acl_private',
    async close({ client, finding: { bucket, key } }) {
      if (!(await readPublicGrants(client(), bucket, key)).length) return false;
      await client().send(new PutObjectAclCommand({ Bucket: bucket, Key: key, ACL: 'private' }));
      return true;
    },
  },
};

/** Closes a public access that a scan has found, if it still is open. */
export async function fixExposure(category: string, fix: Fix): Promise<FixAction> {
  // A plain lookup would also find inherited names such as "toString", which are no fixes.
  const known = Object.hasOwn(fixes, category) ? fixes[category] : undefined;
  if (!known)
    throw new Error(
      `No automated remediation available for category "${category}". Open the object and remove the secret manually.`,
    );
  return (await known.close(fix)) ? known.action : 'nothing_left_to_do';
}
