import type { CliSignIn, CliSignInRefusal } from '@corvane/bridge/sign-in/cliLogin.ts';
import { useEffect, useEffectEvent, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { pause, useAttempts } from '../browser-sign-in/useAttempts.ts';
import { useFailureToast } from '../browser-sign-in/useFailureToast.ts';
import { changeAccount, type Stayed } from '../session/accountSwitch.ts';
import { signInOrStay } from '../session/actualSession.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { awaitBrowserLogin } from './awaitBrowserLogin.ts';
import { type CliCheck, findAwsCli } from './findAwsCli.ts';
import { isRootUserArn } from './isRootUserArn.ts';
import { type CliTarget, keepCliLogin } from './keepCliLogin.ts';

export interface CliLoginProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Told the id of the saved account. */
  onProfileCreated?: (accountId: string) => void;
  /** The account to renew; none for a new sign-in. */
  account?: SavedAccount | undefined;
}

/** A login that waits for the user in the browser, until its signal is aborted. */
interface AwaitedLogin {
  target: CliTarget;
  signal: AbortSignal;
  /** Where to sign in, once the AWS CLI has said it. */
  url?: string;
}

type Step =
  /** Without a result the AWS CLI is being looked for. */
  | { name: 'check'; result?: CliCheck }
  | { name: 'region' }
  /** Nothing is awaited any more once the user has signed in, and the session begins. */
  | { name: 'login'; awaited?: AwaitedLogin }
  | { name: 'complete'; isRootUser: boolean };

const successToast: ToastRequest = {
  variant: 'success',
  title: 'Login Successful',
  message: 'Successfully authenticated with AWS CLI',
};
const rootUserToast: ToastRequest = {
  variant: 'warning',
  title: 'Signed in as the root user',
  message:
    "This CLI login uses the AWS account's root user. Sign out and sign in to the AWS console as an IAM user or IAM Identity Center user before logging in again.",
};

/** The steps of a browser login with the AWS CLI: where it stands, and what the user can do. */
export function useCliLogin({ open, onOpenChange, onProfileCreated, account: renewed }: CliLoginProps) {
  const { push } = useToast();
  const tell = useFailureToast();
  const { begin, end } = useAttempts(open);
  const [step, setStep] = useState<Step>({ name: 'check' });
  const [entered, setEntered] = useState({
    label: renewed?.label ?? '',
    region: renewed?.region ?? 'us-east-1',
  });
  const [setback, setSetback] = useState('');

  const checkVersion = async () => {
    const signal = begin();
    setStep({ name: 'check' });
    const result = await findAwsCli();
    if (!signal.aborted) setStep({ name: 'check', result });
  };
  const checkAtOnce = useEffectEvent(checkVersion);
  useEffect(() => void checkAtOnce(), []);

  const goToForm = () => {
    end();
    setStep({ name: 'region' });
  };

  /** Leaves the reason in the form as well: the user may be in the browser and miss the notice. */
  const giveUp = (title: string, message: string, offersDoctor = true) => {
    goToForm();
    setSetback(message);
    tell(title, message, { offersDoctor });
  };

  const logIn = async (label: string, region: string) => {
    const cliProfileName = renewed ? renewed.cliProfileName || `legacy-${renewed.id}` : label;
    const isTaken = (one: SavedAccount) => one.authMethod === 'cli' && one.cliProfileName === cliProfileName;
    if (!renewed && savedAccountsStore.getState().accounts.some(isTaken))
      return tell(
        'Profile already exists',
        "Choose a different name, or use the existing profile's timer to reauthenticate.",
      );

    const signal = begin();
    const target = { label, cliProfileName, region };
    setEntered({ label, region });
    setSetback('');
    setStep({ name: 'login', awaited: { target, signal } });
    try {
      const reply = await api.startCLILogin({ region, profileName: cliProfileName });
      if (signal.aborted) return;
      if (!reply.success || !reply.url)
        return giveUp('Login Failed', (!reply.success && reply.error) || 'Failed to start CLI login');
      setStep({ name: 'login', awaited: { target, signal, url: reply.url } });
    } catch (error) {
      if (!signal.aborted) giveUp('Error', messageOf(error, 'An error occurred'), false);
      return;
    }
    const outcome = await awaitBrowserLogin(cliProfileName, signal);
    if (signal.aborted || !outcome) return;
    if (outcome.signedIn) await beginSession(target);
    else giveUp(outcome.title, outcome.error);
  };

  /** Asks once more whether the user has signed in, without waiting for the next time. */
  const checkNow = async ({ target, signal }: AwaitedLogin) => {
    try {
      const reply = await api.checkCLILoginStatus({ profileName: target.cliProfileName });
      if (signal.aborted) return;
      if (reply.authenticated) return await beginSession(target);
      const message = (!reply.success && reply.error) || 'Please complete the browser login first';
      push({ title: 'Not Authenticated Yet', message });
    } catch (error) {
      if (!signal.aborted) tell('Check Failed', messageOf(error, 'Failed to check status'));
    }
  };

  const beginSession = async (target: CliTarget) => {
    const signal = begin();
    setStep({ name: 'login' });
    const { region, cliProfileName: profileName, label } = target;
    const signIn = async () => {
      const reply = await signInOrStay(() => api.getCLICredentials({ region, profileName }));
      if (!reply.success) return reply;
      // The session has begun, even if the dialog was closed meanwhile.
      const accountId = keepCliLogin(target, reply, renewed);
      onProfileCreated?.(accountId);
      return reply;
    };
    let reply: CliSignIn | CliSignInRefusal | Stayed;
    try {
      reply = await changeAccount({ id: renewed?.id, label }, signIn);
    } catch (error) {
      if (!signal.aborted) giveUp('Error', messageOf(error, 'An error occurred'), false);
      return;
    }
    if ('hasStayed' in reply) {
      if (signal.aborted) return;
      goToForm();
      return setSetback(reply.error);
    }
    if (!reply.success) {
      if (!signal.aborted)
        giveUp('Failed to Get Credentials', reply.error || 'Could not retrieve AWS credentials');
      return;
    }
    const isRootUser = isRootUserArn(reply.arn);
    push(isRootUser ? rootUserToast : successToast);
    setStep({ name: 'complete', isRootUser });
    if (isRootUser) return;
    await pause(2000, signal);
    if (!signal.aborted) onOpenChange(false);
  };

  return { step, entered, setback, checkVersion, goToForm, logIn, checkNow };
}
