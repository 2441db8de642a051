/*
 * Renders a submenu whose trigger shows the current theme and whose radio items offer the others.
 * A choice goes out through `setTheme` and comes back as `theme` from the same hook, which marks
 * the chosen item and fills the trigger, so no state is kept here.
 */
import { type LucideIcon, Monitor, Moon, Sun } from 'lucide-react';
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '../../ui/index.ts';
import { type Theme, themes } from '../theme/themes.ts';
import { useTheme } from '../theme/useTheme.ts';
import { MenuText } from './MenuText.tsx';

/**
 * Typed as a record over `Theme`, so a theme added to that type does not compile until it has a
 * label and an icon here.
 */
const themeOptions: Record<Theme, { label: string; Icon: LucideIcon }> = {
  light: { label: 'Light', Icon: Sun },
  dark: { label: 'Dark', Icon: Moon },
  system: { label: 'System', Icon: Monitor },
};

/** The menu within the bar's menu that chooses the theme. */
export function ThemeMenu() {
  const { theme, setTheme } = useTheme();
  const { label, Icon } = themeOptions[theme];
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger data-testid="overflow-theme">
        <Icon aria-hidden />
        <MenuText title="Theme" detail={label} />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        <DropdownMenuRadioGroup value={theme} onValueChange={(chosen) => setTheme(chosen as Theme)}>
          {themes.map((option) => {
            // These shadow the outer pair, which belongs to the current theme on the trigger.
            const { label, Icon } = themeOptions[option];
            return (
              <DropdownMenuRadioItem key={option} value={option}>
                <Icon aria-hidden />
                {label}
              </DropdownMenuRadioItem>
            );
          })}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
