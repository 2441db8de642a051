import { IdCard, KeyRound, type LucideProps, SquareTerminal } from 'lucide-react';
import type { AuthMethod } from '../stores/savedAccount.ts';

const icons = { sso: IdCard, accessKey: KeyRound, cli: SquareTerminal };

/** The icon of a way to sign in. */
export function AuthMethodIcon({ method, ...rest }: LucideProps & { method: AuthMethod }) {
  const Icon = icons[method];
  return <Icon aria-hidden {...rest} />;
}
