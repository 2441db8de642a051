/*
 * Draws a submenu with an item for each sign-in method in `kinds` and hands the chosen one to
 * `onAddProfile`. It keeps no state and creates no profile itself.
 */
import { UserRoundPlus } from 'lucide-react';
import { type AuthMethod, AuthMethodIcon } from '../../connections/index.ts';
import {
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '../../ui/index.ts';
import { MenuText } from './MenuText.tsx';

/**
 * The order here is the order in the menu. `kind` is also the React key, so each may appear once.
 * The compiler rejects an unknown method but does not notice one that is left out, so a new
 * `AuthMethod` has to be added by hand.
 */
const kinds: { kind: AuthMethod; title: string; detail: string }[] = [
  { kind: 'accessKey', title: 'Access Key Profile', detail: 'Use AWS access keys' },
  { kind: 'sso', title: 'SSO Profile', detail: 'Use AWS Identity Center' },
  { kind: 'cli', title: 'Browser CLI Login', detail: 'Use AWS CLI browser login' },
];

/** The menu within the bar's menu that adds an identity to sign in with. */
export function AddProfileMenu({ onAddProfile }: { onAddProfile: (kind: AuthMethod) => void }) {
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger data-testid="overflow-add-profile">
        <UserRoundPlus aria-hidden />
        <MenuText title="Add new profile" detail="Access key, SSO or CLI login" />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        <DropdownMenuLabel>New profile</DropdownMenuLabel>
        {kinds.map(({ kind, title, detail }) => (
          <DropdownMenuItem key={kind} onSelect={() => onAddProfile(kind)}>
            <AuthMethodIcon method={kind} />
            <MenuText title={title} detail={detail} />
          </DropdownMenuItem>
        ))}
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
