/*
 * Renders one statement as a card: its Sid as the name, a badge and border colour for its effect,
 * and a list of facts. Elements are first turned into short texts, then entries without text are
 * skipped, so `Principal` and `NotPrincipal` need no separate cases. Texts from the policy pass
 * through `visibleName` before display.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { Fact, SettingCard } from '../../bucket-settings/index.ts';
import { Badge } from '../../ui/index.ts';
import { textsOf } from '../policy-checks/listOf.ts';
import type { PolicyStatement } from './policyStatements.ts';
import { describeFirst, describePrincipal } from './principals.ts';

interface Props {
  statement: PolicyStatement;
  /** How many of its actions are named. */
  shownActions: number;
  /**
   * Buttons for the card; left out where the policy is only read.
   */
  actions?: ReactNode;
}

/** One statement of a policy to read. */
export function StatementCard({ statement, shownActions, actions }: Props) {
  // Only the exact text `Allow` counts. A missing or unknown effect gets the same colours as a
  // denial, while the badge still shows what it says, or "No effect".
  const isAllowed = statement.Effect === 'Allow';
  // The keys double as labels, in this order. Resources are cut at two whatever `shownActions` is.
  const facts = {
    Principal: describePrincipal(statement.Principal),
    NotPrincipal: describePrincipal(statement.NotPrincipal),
    Actions: describeFirst(textsOf(statement.Action), shownActions),
    NotAction: describeFirst(textsOf(statement.NotAction), shownActions),
    Resource: describeFirst(textsOf(statement.Resource), 2),
    NotResource: describeFirst(textsOf(statement.NotResource), 2),
  };
  return (
    <SettingCard
      className={isAllowed ? 'border-l-4 border-l-success' : 'border-l-4 border-l-danger'}
      name={textsOf(statement.Sid).map(visibleName).join()}
      badges={
        <>
          <Badge variant={isAllowed ? 'success' : 'destructive'}>
            {textsOf(statement.Effect).map(visibleName).join() || 'No effect'}
          </Badge>
          {statement.Condition !== undefined && <Badge variant="outline">Condition</Badge>}
        </>
      }
      actions={actions}
    >
      <dl className="grid gap-1">
        {Object.entries(facts).map(
          ([name, text]) =>
            text && (
              <Fact key={name} name={name}>
                {visibleName(text)}
              </Fact>
            ),
        )}
      </dl>
    </SettingCard>
  );
}
