/*
 * Shows the outcome of the search for the AWS CLI and offers what can be done next. It keeps no
 * state: the result comes from findAwsCli by way of useCliLogin, and the buttons hand control back
 * there.
 */
import { Button, InlineNotice } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { Awaited } from '../browser-sign-in/Progress.tsx';
import type { CliCheck } from './findAwsCli.ts';

interface CheckStepProps {
  /** None while the AWS CLI is being looked for. */
  result: CliCheck | undefined;
  onCheck: () => void;
  onContinue: () => void;
}

/** Tells whether the AWS CLI can be used, and where to get it otherwise. */
export function CheckStep({ result, onCheck, onContinue }: CheckStepProps) {
  // A new check clears the result, so the buttons disappear and are mounted again with the answer.
  // That is what makes autoFocus work each time.
  if (!result) return <Awaited>Checking AWS CLI version...</Awaited>;
  // The key decides, not its value: a CLI that reports no version arrives as "unknown" and still
  // counts as installed.
  const isInstalled = 'version' in result;
  return (
    <>
      {isInstalled ? (
        <InlineNotice variant="success" title="AWS CLI is installed">
          Version: {result.version}
        </InlineNotice>
      ) : (
        <>
          <InlineNotice variant="danger" title="AWS CLI needs attention">
            {result.problem}
          </InlineNotice>
          <p className="text-muted">
            AWS CLI installation and repair:{' '}
            <Button variant="link" onClick={() => openExternalLink('https://aws.amazon.com/cli/')}>
              aws.amazon.com/cli
            </Button>
          </p>
        </>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="outline" autoFocus={!isInstalled} onClick={onCheck}>
          Check Version
        </Button>
        {isInstalled && (
          <Button autoFocus onClick={onContinue}>
            Continue
          </Button>
        )}
      </div>
    </>
  );
}
