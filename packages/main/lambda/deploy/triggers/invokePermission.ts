/*
 * Makes sure that the function's resource policy lets one service invoke it for one source. The
 * policy is read first, and a statement that isFor accepts is reused; otherwise a new one is added
 * through run.change, with its removal as the undo. Either way the statement's id ends up in
 * run.made.
 */
import type { DeployRun } from '../deployRun.ts';
import { aliasOf } from '../existingFunction.ts';
import { ifThere } from '../ifThere.ts';

interface Caller {
  principal: string;
  sourceArn: string;
  /**
   * Given for S3, whose bucket ARNs hold no account id. The EventBridge caller leaves it out.
   */
  sourceAccount?: string;
}

interface PolicyStatement {
  Sid?: string;
  Effect?: string;
  Principal?: string | { Service?: string };
  Action?: string;
  Condition?: Record<string, Record<string, string>>;
}

/** Lets a service call the function for one source. A permission that is there already serves, as Lambda keeps only 20 KB of them. */
export async function addInvokePermission(run: DeployRun, caller: Caller): Promise<void> {
  const { lambda } = run.clients;
  const { functionName: FunctionName, triggerMode = 's3' } = run.params;
  const { principal, sourceArn, sourceAccount } = caller;
  // Reading, adding and removing must all name the same qualifier, because Lambda keeps a separate
  // policy for each alias.
  const which = { FunctionName, Qualifier: aliasOf(run.params) };
  run.step('permission', 'in_progress');
  const readStatements = async (): Promise<PolicyStatement[]> => {
    const { Policy = '{}' } = (await ifThere(lambda.getPolicy(which))) ?? {};
    return JSON.parse(Policy).Statement ?? [];
  };
  const found = (await readStatements()).find((statement) => isFor(statement, caller));
  if (found) {
    // No undo is registered for a reused statement, so a rollback does not take away a permission
    // that this run did not add.
    if (found.Sid) run.made.statementId = found.Sid;
  } else {
    const StatementId = `Corvane-${triggerMode}-${Date.now()}`;
    run.made.statementId = StatementId;
    await run.change<object>({
      send: () =>
        lambda.addPermission({
          ...which,
          StatementId,
          Action: 'lambda:InvokeFunction',
          Principal: principal,
          SourceArn: sourceArn,
          SourceAccount: sourceAccount,
        }),
      find: async () => (await readStatements()).find(({ Sid }) => Sid === StatementId),
      undo: () => ({
        label: 'remove invoke permission',
        type: 'invoke-permission',
        identifier: `${run.made.targetArn}#${StatementId}`,
        run: () => ifThere(lambda.removePermission({ ...which, StatementId })),
      }),
    });
  }
  run.step('permission', 'completed', `Granted ${principal} permission to invoke`);
}

/** Whether a statement allows what the caller needs, and on no further condition. */
function isFor(
  { Effect, Principal, Action, Condition = {} }: PolicyStatement,
  { principal, sourceArn, sourceAccount }: Caller,
): boolean {
  const service = typeof Principal === 'object' ? Principal.Service : Principal;
  // Flattens the operators away: { ArnLike: { 'AWS:SourceArn': x } } becomes [['AWS:SourceArn',
  // x]]. Keys are compared in lower case, as IAM ignores their case.
  const conditions = Object.values(Condition).flatMap((values) => Object.entries(values));
  const conditionFor = (name: string) => conditions.find(([key]) => key.toLowerCase() === name)?.[1];
  const known = ['aws:sourcearn', 'aws:sourceaccount'];
  // A statement without an account condition also serves, being the wider one. Any condition
  // besides source ARN and account rules it out.
  return (
    Effect === 'Allow' &&
    service === principal &&
    Action === 'lambda:InvokeFunction' &&
    conditionFor('aws:sourcearn') === sourceArn &&
    [undefined, sourceAccount].includes(conditionFor('aws:sourceaccount')) &&
    conditions.every(([key]) => known.includes(key.toLowerCase()))
  );
}
