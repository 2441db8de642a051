/*
 * Renders a button with a menu of 1, 15 and 60 minutes and hands the chosen number on, while the
 * caller makes the change and tells through a prop how long it runs.
 */
import { ChevronDown } from 'lucide-react';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../ui/index.ts';

interface Props {
  isPending: boolean;
  /**
   * Gets whole minutes, so 60 stands for an hour.
   */
  onAllow: (minutes: number) => void;
}

/** Lets changes through for some minutes, after which the account is read-only again by itself. */
export function AllowForMenu({ isPending, onAllow }: Props) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="sm" loading={isPending}>
          Allow changes for…
          <ChevronDown aria-hidden />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {[1, 15, 60].map((minutes) => (
          <DropdownMenuItem key={minutes} onSelect={() => onAllow(minutes)}>
            {pluralizeCount(minutes, 'minute')}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
