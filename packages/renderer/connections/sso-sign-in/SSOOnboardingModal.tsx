/*
 * Shows the sign-in as one dialog whose content follows the current step: the portal, the
 * confirmation in the browser, the account and role, and the success. The hook useSsoSignIn holds
 * the step and supplies the actions; the step components report what the user does by calling
 * them. With an account to renew, the same steps run with its details given.
 */
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
} from '../../ui/index.ts';
import { Accomplished } from '../browser-sign-in/Progress.tsx';
import { useOpening } from '../browser-sign-in/useOpening.ts';
import { AuthorizeStep } from './AuthorizeStep.tsx';
import { PortalStep } from './PortalStep.tsx';
import { RoleStep } from './RoleStep.tsx';
import { type SsoSignInProps, useSsoSignIn } from './useSsoSignIn.ts';

/**
 * Keyed by the name of the step, so a new step needs an entry here. The literal types keep each
 * entry a pair of title and description.
 */
const headers = {
  config: ['Configure AWS SSO', 'Enter your AWS Identity Center configuration'],
  authorize: ['Authorize Your Device', 'Complete authorization in your browser'],
  accounts: ['Select Account & Role', 'Choose the AWS account and role to use'],
  complete: ['Setup Complete', 'Your SSO profile has been created successfully'],
} as const;

/** Signs in through IAM Identity Center: for a new profile, or to renew the session of an account. */
export function SSOOnboardingModal(props: SsoSignInProps) {
  // When the key changes, React discards the old Wizard with all its state and mounts a fresh one.
  return <Wizard key={useOpening(props.open)} {...props} />;
}

function Wizard(props: SsoSignInProps) {
  const { open, onOpenChange, account } = props;
  const signIn = useSsoSignIn(props);
  // While busy, the dialog cannot be closed and Back is disabled. Waiting for the confirmation
  // does not count as busy, so the user can leave then.
  const { step, isBusy, choice } = signIn;
  // In the first step of a renewal the title gives way to one with the label of the account.
  const [title, description] = headers[step.name];
  return (
    <Dialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <FramedDialogContent hideClose={isBusy}>
        <FramedDialogHeader>
          <DialogTitle>
            {step.name === 'config' && account ? `Reauthenticate ${account.label}` : title}
          </DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          {step.name === 'config' && (
            <PortalStep
              portal={signIn.portal}
              isLocked={!!account?.ssoStartUrl}
              isBusy={isBusy}
              setback={signIn.setback}
              onContinue={signIn.signInToPortal}
            />
          )}
          {step.name === 'authorize' && (
            <AuthorizeStep {...step} isBusy={isBusy} onRetry={signIn.listAccounts} />
          )}
          {step.name === 'accounts' && (
            <RoleStep
              accounts={step.accounts}
              choice={choice}
              renewed={account}
              isBusy={isBusy}
              onChooseAccount={signIn.chooseAccount}
              onChooseRole={signIn.chooseRole}
              onComplete={signIn.complete}
            />
          )}
          {(step.name === 'authorize' || step.name === 'accounts') && (
            <Button variant="outline" className="self-start" disabled={isBusy} onClick={signIn.goBack}>
              Back
            </Button>
          )}
          {step.name === 'complete' && (
            <Accomplished title="All Set!">You can now access your AWS resources with SSO</Accomplished>
          )}
        </DialogBody>
      </FramedDialogContent>
    </Dialog>
  );
}
