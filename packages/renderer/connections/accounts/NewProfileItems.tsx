/*
 * Renders the menu rows that start adding a profile: one for each way to sign in, then one for an
 * S3-compatible connection. The rows hold no state and only pass on a request, by method or as a
 * window event.
 */
import { Plug } from 'lucide-react';
import { DropdownMenuItem, DropdownMenuLabel } from '../../ui/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';
import type { AuthMethod } from '../stores/savedAccount.ts';
import { AuthMethodIcon } from './AuthMethodIcon.tsx';

/**
 * Kept as pairs because their order is the order of the rows. The method is also the React key, so
 * it may appear only once.
 */
const kinds: [method: AuthMethod, title: string][] = [
  ['accessKey', 'Access key profile'],
  ['cli', 'AWS CLI profile'],
  ['sso', 'AWS SSO profile'],
];

/** The rows of a menu that open the sign-in dialogs for a new profile. */
export function NewProfileItems() {
  return (
    <>
      <DropdownMenuLabel>Add new profile</DropdownMenuLabel>
      {kinds.map(([method, title]) => (
        <DropdownMenuItem key={method} inset onSelect={() => requestProfileAuthentication(method)}>
          <AuthMethodIcon method={method} />
          {title}
        </DropdownMenuItem>
      ))}
      <DropdownMenuItem inset onSelect={() => sendWindowEvent('mirelo:open-compatible-connection')}>
        <Plug aria-hidden />
        S3-compatible connection
      </DropdownMenuItem>
    </>
  );
}
