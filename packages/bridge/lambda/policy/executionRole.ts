/** An ARN of a role in its parts. */
export interface ParsedRole {
  arn: string;
  partition: string;
  accountId: string;
  /** Begins and ends with "/". */
  path: string;
  roleName: string;
}

const ROLE_ARN = /^arn:(aws|aws-cn|aws-us-gov):iam::(\d{12}):role(\/(?:[!-.0-~]+\/)*)([\w+=,.@-]{1,64})$/;

/** Reads the role that a user has chosen or typed, or says what is wrong with it. */
export function parseExecutionRoleArn(
  value: unknown,
): { ok: true; role: ParsedRole } | { ok: false; error: string } {
  const arn = String(value ?? '').trim();
  if (!arn) return { ok: false, error: 'Choose an existing execution role or paste its ARN.' };
  const parts = ROLE_ARN.exec(arn);
  if (!parts) {
    const shown = arn.length > 120 ? `${arn.slice(0, 120)}…` : arn;
    const error = `"${shown}" is not an IAM role ARN. Use arn:aws:iam::<12-digit account>:role/<role name>.`;
    return { ok: false, error };
  }
  const [, partition, accountId, path, roleName] = parts as unknown as string[];
  return {
    ok: true,
    role: { arn, partition: partition!, accountId: accountId!, path: path!, roleName: roleName! },
  };
}

/** The forms in which roles name the Lambda service: that of most Regions, and that of those in China. */
export const LAMBDA_SERVICE_PRINCIPALS: readonly string[] = [
  'lambda.amazonaws.com',
  'lambda.amazonaws.com.cn',
];

/** Reads a policy as IAM answers it: percent-encoded, as JSON, or read already. Throws for any other text. */
export function decodePolicyDocument(document: unknown): Record<string, unknown> {
  if (typeof document === 'object' && document !== null) return document as Record<string, unknown>;
  const text = String(document ?? '').trim();
  if (!text) return {};
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(decodeURIComponent(text.replaceAll('+', '%20')));
  }
}

/** The statements of such a policy, which can have a single one without a list. */
export function statementsOf<Kind>(document: unknown): Kind[] {
  const { Statement = [] } = decodePolicyDocument(document) as { Statement?: Kind | Kind[] };
  return [Statement].flat() as Kind[];
}

interface TrustStatement {
  Effect?: string;
  Action?: string | string[];
  Principal?: '*' | { Service?: string | string[]; AWS?: string | string[] };
}

/** Whether Lambda may take on a role with this trust policy. An unreadable one lets nobody. */
export function trustPolicyAllowsLambda(document: unknown): boolean {
  try {
    const statements = statementsOf<TrustStatement>(document).filter(coversAssuming);
    const isDenied = statements.some(
      (statement) => statement.Effect === 'Deny' && (namesLambda(statement) || namesEverybody(statement)),
    );
    return (
      !isDenied && statements.some((statement) => statement.Effect === 'Allow' && namesLambda(statement))
    );
  } catch {
    return false;
  }
}

function coversAssuming({ Action }: TrustStatement): boolean {
  return [Action ?? []].flat().some((action) => /^(sts:(AssumeRole|\*)|\*)$/i.test(action));
}

function namesLambda({ Principal }: TrustStatement): boolean {
  if (typeof Principal !== 'object') return false;
  return [Principal.Service ?? []].flat().some((name) => LAMBDA_SERVICE_PRINCIPALS.includes(name));
}

function namesEverybody({ Principal }: TrustStatement): boolean {
  return Principal === '*' || [Principal?.AWS ?? []].flat().includes('*');
}
