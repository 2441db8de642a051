/*
 * Shows the browser login with the AWS CLI as one dialog, whose title and body follow the current
 * step. The state and the transitions belong to useCliLogin; the dialog draws the step it is given
 * and passes the hook's functions to that step's component. The usual path leads from the check
 * through the form and the browser to completion, and a failed login returns to the form with its
 * reason.
 */
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  focusSurface,
  InlineNotice,
  ToolDialogBody,
  ToolDialogContent,
  ToolDialogHeader,
} from '../../ui/index.ts';
import { Accomplished } from '../browser-sign-in/Progress.tsx';
import { useOpening } from '../browser-sign-in/useOpening.ts';
import { BrowserStep } from './BrowserStep.tsx';
import { CheckStep } from './CheckStep.tsx';
import { ProfileStep } from './ProfileStep.tsx';
import { type CliLoginProps, useCliLogin } from './useCliLogin.ts';

/**
 * Keyed by the step names of useCliLogin, so a new step needs its title and description here.
 */
const headers = {
  check: ['Check AWS CLI', 'Verifying AWS CLI installation and version'],
  region: ['Select Region', 'Select your AWS region'],
  login: ['Browser Login', 'Complete authentication in your browser'],
  complete: ['Login Complete', 'Successfully authenticated with AWS CLI'],
} as const;

/** Signs in through the browser with the AWS CLI: for a new profile, or to renew the session of an account. */
export function CLILoginModal(props: CliLoginProps) {
  // A changed key makes React mount LoginDialog anew, which discards the step, the entered values
  // and the last setback.
  return <LoginDialog key={useOpening(props.open)} {...props} />;
}

/**
 * Kept apart from CLILoginModal so that the key covers the hook: useCliLogin reads the account's
 * label and Region just once, as initial state, and looks for the AWS CLI on mount.
 */
function LoginDialog(props: CliLoginProps) {
  const { step, entered, setback, checkVersion, goToForm, logIn, checkNow } = useCliLogin(props);
  const [title, description] = headers[step.name];
  // While the session begins, the login step has no awaited login. BrowserStep then gets neither a
  // URL nor a way to check by hand.
  return (
    <Dialog open={props.open} onOpenChange={props.onOpenChange}>
      <ToolDialogContent
        className="max-w-lg"
        // Nothing can be done yet but to close it.
        onOpenAutoFocus={focusSurface}
      >
        <ToolDialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </ToolDialogHeader>
        <ToolDialogBody className="flex flex-col gap-4">
          {step.name === 'check' && (
            <CheckStep result={step.result} onCheck={checkVersion} onContinue={goToForm} />
          )}
          {step.name === 'region' && (
            <ProfileStep entered={entered} isRenewal={!!props.account} setback={setback} onLogIn={logIn} />
          )}
          {step.name === 'login' && (
            <BrowserStep
              url={step.awaited?.url}
              onCheckNow={step.awaited && (() => checkNow(step.awaited!))}
              onBack={goToForm}
            />
          )}
          {step.name === 'complete' && (
            <>
              <Accomplished title="Login Successful!">
                You can now access your AWS resources with CLI Login
              </Accomplished>
              {step.isRootUser && (
                <InlineNotice variant="danger" title="This login uses the AWS account's root user.">
                  The browser was signed in to the AWS console as the root user, so the AWS CLI received root
                  credentials. AWS recommends not using the root user for everyday work: sign out of the
                  console, sign in as an IAM user or IAM Identity Center user, and log in again.
                </InlineNotice>
              )}
            </>
          )}
        </ToolDialogBody>
      </ToolDialogContent>
    </Dialog>
  );
}
