import type { Failure } from '@corvane/bridge/failure.ts';
import type {
  DeviceAuthorization,
  SsoAccount,
  SsoPortal,
  SsoRole,
} from '@corvane/bridge/sign-in/identityCenter.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useToast } from '../../ui/index.ts';
import { pause, useAttempts } from '../browser-sign-in/useAttempts.ts';
import { useFailureToast } from '../browser-sign-in/useFailureToast.ts';
import { changeAccount } from '../session/accountSwitch.ts';
import { signInOrStay } from '../session/actualSession.ts';
import { type SavedAccount, signInNameOf } from '../stores/savedAccount.ts';
import type { SsoProfileInput } from '../stores/ssoProfilesStore.ts';
import { awaitConfirmation } from './awaitConfirmation.ts';
import { keepSsoSignIn } from './keepSsoSignIn.ts';

export interface SsoSignInProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Told of the role that the user has signed in to. */
  onProfileCreated?: (profile: Omit<SsoProfileInput, 'accountName'>) => void;
  /** The account to renew; none for a new sign-in. */
  account?: SavedAccount | undefined;
}

type Step =
  | { name: 'config' }
  /** Once it `isConfirmed`, only the list of accounts is missing. */
  | { name: 'authorize'; authorization: DeviceAuthorization; isConfirmed: boolean }
  /** Without accounts to choose from when a known role is renewed. */
  | { name: 'accounts'; accounts?: SsoAccount[] }
  | { name: 'complete' };

/** What the user has chosen so far. The roles are those of the account, once they are there. */
export interface Choice {
  account?: Pick<SsoAccount, 'accountId' | 'accountName'>;
  roles?: SsoRole[];
  roleName?: string | undefined;
}

const sessionEnded = 'The sign-in to the access portal has ended. Go back and sign in again.';

/** The steps of a sign-in through IAM Identity Center: where it stands, and what the user can do. */
export function useSsoSignIn({ open, onOpenChange, onProfileCreated, account: renewed }: SsoSignInProps) {
  const { push } = useToast();
  const tell = useFailureToast();
  const { begin, end } = useAttempts(open);
  const [step, setStep] = useState<Step>({ name: 'config' });
  const [isBusy, setIsBusy] = useState(false);
  const [portal, setPortal] = useState<SsoPortal>({
    startUrl: renewed?.ssoStartUrl ?? '',
    region: renewed?.ssoRegion ?? 'us-east-1',
  });
  const [setback, setSetback] = useState('');
  const [choice, setChoice] = useState<Choice>({});

  /** Sends a request while the dialog is busy. Answers nothing when it fails, and says why if anybody still waits. */
  const send = async <Reply extends { success: true }>(
    signal: AbortSignal,
    request: () => Promise<Reply | Failure>,
    failure: { title: string; otherwise: string; offersDoctor?: boolean },
  ): Promise<Reply | undefined> => {
    setIsBusy(true);
    try {
      const reply = await request();
      if (reply.success) return reply;
      const { title, otherwise, ...options } = failure;
      const message = reply.error === 'SSO_SESSION_EXPIRED' ? sessionEnded : reply.error || otherwise;
      const isExpected = message === 'SUPERSEDED' || 'hasStayed' in reply;
      if (!signal.aborted && !isExpected) tell(title, message, options);
    } catch (error) {
      if (!signal.aborted) tell('Error', messageOf(error, 'An unexpected SSO error occurred'));
    } finally {
      if (!signal.aborted) setIsBusy(false);
    }
    return undefined;
  };

  const signInToPortal = async (next: SsoPortal) => {
    const signal = begin();
    setPortal(next);
    setSetback('');
    const authorization = await send(signal, () => api.startSSOAuth(next), {
      title: 'Authorization Failed',
      otherwise: 'Failed to start SSO authorization',
      offersDoctor: true,
    });
    if (!authorization) return;
    setStep({ name: 'authorize', authorization, isConfirmed: false });
    const reply = await awaitConfirmation(authorization.deviceCode, signal);
    if (!reply) return;
    if (!reply.success) return giveUp(reply.error);

    push({
      variant: 'success',
      title: 'Authorization Successful',
      message: "You've successfully authenticated with AWS SSO",
    });
    setStep({ name: 'authorize', authorization, isConfirmed: true });
    const { ssoAccountId: accountId, ssoRoleName: roleName } = renewed ?? {};
    if (!accountId || !roleName) return await listAccounts();
    setChoice({ account: { accountId }, roleName });
    setStep({ name: 'accounts' });
  };

  /** Goes back to the start, and leaves the reason there: the user may be in the browser and miss the notice. */
  const giveUp = (error: string) => {
    setStep({ name: 'config' });
    if (error === 'SUPERSEDED') return setSetback('Another sign-in has taken the place of this one.');
    const isLate = error === 'EXPIRED_TOKEN';
    const message = isLate
      ? 'The authorization code has expired. Please try again.'
      : error || 'Failed to authorize';
    tell(isLate ? 'Authorization Expired' : 'Authorization Failed', message, { offersDoctor: !isLate });
    setSetback(message);
  };

  const listAccounts = async () => {
    const signal = begin();
    const reply = await send(signal, api.listSSOAccounts, {
      title: 'Failed to Load Accounts',
      otherwise: 'Could not fetch AWS accounts',
    });
    if (!reply || signal.aborted) return;
    const { accounts } = reply;
    setChoice({});
    setStep({ name: 'accounts', accounts });
    if (accounts.length === 1) await chooseAccount(accounts[0]!);
  };

  const chooseAccount = async (account: SsoAccount) => {
    const signal = begin();
    setChoice({ account });
    const { accountId } = account;
    const reply = await send(signal, () => api.listSSORoles({ accountId }), {
      title: 'Failed to Load Roles',
      otherwise: 'Could not fetch IAM roles',
    });
    if (!reply || signal.aborted) return;
    const { roles } = reply;
    setChoice({ account, roles, roleName: roles.length === 1 ? roles[0]!.roleName : undefined });
  };

  const complete = async (name: string, defaultRegion: string) => {
    const { account, roleName } = choice;
    if (!account || !roleName) return;
    const { accountId, accountName } = account;
    const { startUrl, region: ssoRegion } = portal;
    const role = { accountId, roleName, startUrl, ssoRegion };
    const request = { ...role, region: defaultRegion, profileName: renewed ? signInNameOf(renewed) : name };
    const signIn = async () => {
      const reply = await signInOrStay(() => api.resolveSSOCredentials(request));
      if (!reply.success) return reply;
      const profile = { name, ...role, defaultRegion, expiresAt: reply.expiresAt };
      keepSsoSignIn({ ...profile, accountName }, reply, renewed);
      onProfileCreated?.(profile);
      return reply;
    };
    const reply = await send(begin(), () => changeAccount({ id: renewed?.id, label: name }, signIn), {
      title: 'Failed to Resolve Credentials',
      otherwise: 'Could not get AWS credentials',
    });
    if (!reply) return;
    push({
      variant: 'success',
      title: 'SSO Profile Created',
      message: `Successfully created profile "${name}"`,
    });
    setStep({ name: 'complete' });
    const signal = begin();
    await pause(2000, signal);
    if (!signal.aborted) onOpenChange(false);
  };

  const goBack = () => {
    end();
    setStep({ name: 'config' });
  };

  return {
    step,
    isBusy,
    portal,
    setback,
    choice,
    signInToPortal,
    listAccounts,
    chooseAccount,
    chooseRole: (roleName: string) => setChoice((current) => ({ ...current, roleName })),
    complete,
    goBack,
  };
}
