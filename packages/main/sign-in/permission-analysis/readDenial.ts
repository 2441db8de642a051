const policyKinds = [
  'identity-based policy',
  'resource-based policy',
  'permissions boundary',
  'session policy',
  'service control policy',
  'resource control policy',
  'VPC endpoint policy',
  'role trust policy',
] as const;

/** By the names that AWS gives them in its messages. */
export type PolicyKind = (typeof policyKinds)[number];

/** The policy that decided, in the words of AWS. It denies what was tried, or else it does not allow it. */
export interface NamedPolicy {
  kind: PolicyKind;
  isDeny: boolean;
  words: string;
}

/** What the message of a denial tells. */
interface Denial {
  /** Without ARNs, as these hold names that users have chosen. */
  words: string;
  /** What was denied. That can be another right than the user asked for, such as one to a KMS key. */
  action: string | undefined;
  resource: string | undefined;
  policy: NamedPolicy | undefined;
}

const kinds = policyKinds.join('|');
const patterns = {
  arn: /"arn:[^"]*"|\barn:\S+/g,
  action: /not authorized to perform: ([\w-]+:\w+)/,
  resource: /on resource: (?:"(arn:[^"]*)"|(arn:\S+))/,
  deny: new RegExp(`explicit deny in (?:an?|the) (${kinds})`),
  noAllow: new RegExp(`no (${kinds}) allows the [\\w-]+:\\w+ action`),
};

/** Reads texts such as "User: … is not authorized to perform: … on resource: … because no … allows the … action". */
export function readDenial(message: string): Denial {
  const words = message.replace(patterns.arn, '…');
  const [, quoted, unquoted] = patterns.resource.exec(message) ?? [];
  const deny = patterns.deny.exec(words);
  const decided = deny ?? patterns.noAllow.exec(words);
  return {
    words,
    action: patterns.action.exec(words)?.[1],
    resource: quoted ?? unquoted,
    policy: decided
      ? { kind: decided[1] as PolicyKind, isDeny: decided === deny, words: decided[0] }
      : undefined,
  };
}
