/*
 * Lets the user pick a ready-made rule and passes its form on only after the menu has closed.
 * Choosing an item keeps the form in a ref, and the close handler gives it to `onPick`, so that
 * what opens then can take the focus.
 */
import { ChevronDown } from 'lucide-react';
import { useRef } from 'react';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../../ui/index.ts';
import { emptyRuleForm, type RuleForm } from '../editor/ruleForm.ts';
import { lifecycleTemplates } from '../lifecycleTemplates.ts';

/** Offers rules that many buckets want. */
export function RuleTemplatesMenu({ onPick }: { onPick: (form: RuleForm) => void }) {
  const picked = useRef<RuleForm>(undefined);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="sm">
          Templates
          <ChevronDown aria-hidden />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="end"
        // An open menu would keep the focus from what opens.
        onCloseAutoFocus={() => {
          if (picked.current) onPick(picked.current);
          // Without this reset, closing the menu later without a choice would hand over the last
          // pick again.
          picked.current = undefined;
        }}
      >
        {lifecycleTemplates.map(({ label, description, values }) => (
          <DropdownMenuItem
            key={label}
            className="grid h-auto gap-0 py-1.5"
            onSelect={() => {
              // A template's values win; members that it leaves out keep those of the empty form.
              picked.current = { ...emptyRuleForm, ...values };
            }}
          >
            {label}
            <span className="text-muted text-xs">{description}</span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
