/*
 * Looks for settings of a bucket that can explain a denial, using the words of the message and the
 * probes made beforehand. Each check gets the same facts and answers with one finding or nothing,
 * and `findSettings` gathers them in a fixed order. A finding is authoritative only if the message
 * itself names the setting or a key; the caller then drops the others. `findDenyingStatement` also
 * adds detail where AWS has named the bucket's policy, and `suspectCharges` is for denials that
 * are still unexplained.
 */
import type { PermissionFinding, PermissionProbe } from '@corvane/bridge/permissions/diagnosis.ts';

interface SettingFacts {
  /** What the denial says. */
  words: string;
  /**
   * The one named in the message if there is one, otherwise the one that was tried.
   */
  action: string;
  probes: readonly PermissionProbe[];
  /** Whether the user has agreed to pay for requests to this bucket. */
  acceptsCharges: boolean;
}

/** The settings of the bucket that may be behind a denial, the likeliest first. */
export function findSettings(facts: SettingFacts): PermissionFinding[] {
  // The caller keeps this order and does not sort by severity. A denial that speaks of ACLs can so
  // give Requester Pays, Block Public Access and Object Ownership, in that order.
  return [
    bucketPolicy(facts),
    requesterPays(facts),
    publicAccessBlock(facts),
    disabledAcls(facts),
    encryptionKey(facts),
  ].filter((finding) => finding !== undefined);
}

type Find = (facts: SettingFacts) => PermissionFinding | undefined;

/** Names the statement of the bucket's policy that denies an action, where it could be read, and tells what helps. */
export function findDenyingStatement({ action, probes }: Pick<SettingFacts, 'action' | 'probes'>) {
  const denials = readable(probes, 'Bucket policy')?.value;
  // An empty list means that the policy was read and nothing in it denies, which is no finding,
  // just like a policy that could not be read.
  if (!Array.isArray(denials) || denials.length === 0) return undefined;
  // The annotation checks nothing at run time: the probe has to deliver entries of this shape. If
  // A is limited and B is not, B is named even when A comes first. The first entry is used only
  // when each one is limited.
  const named: { statement: string; isLimited: boolean }[] = denials;
  // Who is meant by the others, only the server knows.
  const { statement, isLimited } = named.find((denial) => !denial.isLimited) ?? named[0]!;
  const whom = isLimited ? 'some users or under some conditions' : 'everybody';
  return {
    isLimited,
    evidence: `Its statement ${statement} denies ${action} to ${whom}.`,
    remediation: 'Change this statement in the bucket’s policy, or ask the bucket’s owner to.',
  };
}

const bucketPolicy: Find = (facts) => {
  const found = findDenyingStatement(facts);
  if (!found) return undefined;
  // Takes `isLimited` out, as it only sets the severity and title and is no part of a finding.
  const { isLimited, ...statement } = found;
  return {
    layer: 'Bucket policy',
    severity: isLimited ? 'medium' : 'high',
    title: `${isLimited ? 'Probably denied' : 'Denied'} by the bucket’s policy`,
    ...statement,
    authoritative: false,
  };
};

const charges = {
  layer: 'Requester Pays',
  severity: 'medium',
  authoritative: false,
  help: 'request-charges',
} as const;

const requesterPays: Find = ({ probes, acceptsCharges }) => {
  // A missing or unreadable probe gives undefined here, not true, and so no finding.
  // `suspectCharges` takes up the case where reading was refused.
  if (acceptsCharges || readable(probes, 'Requester Pays')?.value !== true) return undefined;
  return {
    ...charges,
    title: 'You have not agreed to pay for requests to this bucket',
    evidence: 'Requester Pays is on: S3 refuses other accounts until they accept the charges.',
    remediation: 'Accept the charges for this bucket, then try again.',
  };
};

/** What may be behind a denial that nothing else explains: S3 often tells only its owner who pays for a bucket. */
export function suspectCharges({ probes, acceptsCharges }: SettingFacts): PermissionFinding[] {
  // Only a refusal counts. A probe that is missing or has another status is no sign that somebody
  // else pays.
  const isHidden = probes.some(({ name, status }) => name === 'Requester Pays' && status === 'denied');
  if (acceptsCharges || !isHidden) return [];
  return [
    {
      ...charges,
      title: 'You may have to pay for requests to this bucket',
      evidence:
        'You may not read who pays. Where requesters do, S3 refuses other accounts until they accept the charges.',
      remediation: 'If its owner has requesters pay, accept the charges for this bucket, then try again.',
    },
  ];
}

const blockSettings = /(?:Block|Ignore)PublicAcls|BlockPublicPolicy|RestrictPublicBuckets/;

const publicAccessBlock: Find = ({ words, probes }) => {
  const named = blockSettings.exec(words)?.[0];
  // Without a readable probe there are no settings to list, but a setting named in the message is
  // still reported.
  const settings = readable(probes, 'Public Access Block')?.value ?? {};
  // With BlockPublicAcls true and BlockPublicPolicy false, only “BlockPublicAcls” is left.
  const on = Object.entries(settings).flatMap(([name, isOn]) => (isOn === true ? name : []));
  const isAboutPublic = /public|anonymous/i.test(words) || isAboutAcls(words);
  // Many buckets have these settings on, so that alone explains nothing: the message must also
  // speak of public access or ACLs. A setting that AWS names needs no such support.
  if (!named && !(on.length && isAboutPublic)) return undefined;
  return {
    layer: 'Block Public Access',
    severity: named ? 'high' : 'medium',
    title: 'Public access to this bucket is blocked',
    evidence: named
      ? `AWS answered that “${named}” blocks this.`
      : `These settings are on: ${on.join(', ')}.`,
    remediation:
      'Give access to certain accounts or users only. If everybody is to have it, ask the bucket’s owner to change Block Public Access.',
    authoritative: named !== undefined,
  };
};

const disabledAcls: Find = ({ words, probes }) => {
  const isOff = readable(probes, 'Object Ownership')?.value === 'BucketOwnerEnforced';
  // Disabled ACLs matter only to requests that use one, so the message has to mention them.
  if (!isOff || !isAboutAcls(words)) return undefined;
  return {
    layer: 'Object Ownership',
    severity: 'medium',
    title: 'Access control lists (ACLs) are switched off in this bucket',
    evidence: 'Object Ownership is BucketOwnerEnforced.',
    remediation: 'Give access through the bucket’s policy, and try again without an ACL.',
    authoritative: false,
  };
};

const encryptionKey: Find = ({ words, action, probes }) => {
  // Found in the message, a key counts as AWS's own word: the finding becomes authoritative and
  // displaces those that are only likely.
  const isNamed = /\bkms\b|(data|master) key/i.test(words);
  const isUsed = readable(probes, 'Default encryption')?.detail.includes('aws:kms');
  // The word boundaries keep out rights that only begin alike: s3:GetObject and
  // s3:GetObjectVersion fit, s3:GetObjectTagging does not, as tags can be read without the key.
  const needsKey = /\b(GetObject(Version)?|PutObject)\b|decrypt/i.test(`${action} ${words}`);
  if (!isNamed && !(isUsed && needsKey)) return undefined;
  return {
    layer: 'KMS key',
    severity: isNamed ? 'high' : 'medium',
    title: 'You may lack the right to use the KMS key of these files',
    evidence: isNamed
      ? 'The answer speaks of a KMS key.'
      : 'New files in this bucket are encrypted with a KMS key, which has rights of its own.',
    remediation:
      'Ask whoever manages the KMS key whether it is enabled, and to allow you kms:Decrypt for reading and kms:GenerateDataKey for writing.',
    authoritative: isNamed,
  };
};

function isAboutAcls(words: string): boolean {
  // No letter may follow, so “oracle” does not fit. Letters may come before, so that names such as
  // “BlockPublicAcls” do.
  return /acls?(?![a-z])|access control list/i.test(words);
}

/** The probe of this name, if it found something out. */
function readable(probes: readonly PermissionProbe[], name: string): PermissionProbe | undefined {
  // A probe with another status counts as absent even if it carries a value, so the checks never
  // rest on a setting that was not read.
  return probes.find((probe) => probe.name === name && probe.status === 'ok');
}
