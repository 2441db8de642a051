/*
 * Renders the picker dialog and turns the ticked cards into a selection for the interface mode
 * store. The store decides whether the dialog is open, while the ticks live in local state until a
 * button applies them. Cancelling or skipping therefore discards them. UseCasePicker handles
 * opening and focus, Choice holds the ticks and the buttons, and UseCaseCard draws one option and
 * reports its changes upwards.
 */
import { ChartColumn, Files, Globe, type LucideIcon, ShieldCheck, Sparkles, Workflow } from 'lucide-react';
import { type Ref, useRef, useState } from 'react';
import { useStore } from 'zustand';
import {
  Button,
  Checkbox,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  KeyHint,
} from '../../ui/index.ts';
import {
  defaultUseCases,
  interfaceModeStore,
  shortcutLabel,
  type UseCaseId,
  type UseCaseOption,
  useCaseIds,
  useCaseOptions,
} from '../../window/index.ts';

/** One icon for each use case. */
const icons: Record<UseCaseId, LucideIcon> = {
  files: Files,
  websites: Globe,
  data: ChartColumn,
  ai: Sparkles,
  automation: Workflow,
  security: ShieldCheck,
};

/** The dialog in which the user says what they use S3 for, which decides what the window shows. */
export function UseCasePicker() {
  const { pickerOpen, closePicker } = useStore(interfaceModeStore);
  // Travels through Choice to the checkbox of the first card, so that the dialog can focus it on
  // opening.
  const first = useRef<HTMLButtonElement>(null);
  // Only closing is passed on to the store; opening happens through openPicker.
  return (
    <Dialog open={pickerOpen} onOpenChange={(open) => !open && closePicker()}>
      <FramedDialogContent
        data-testid="essentials-picker"
        className="max-w-180"
        onOpenAutoFocus={(event) => {
          // Stops the dialog from placing the focus itself, which would compete with the next
          // line.
          event.preventDefault();
          first.current?.focus();
        }}
      >
        <Choice first={first} />
      </FramedDialogContent>
    </Dialog>
  );
}

/** The dialog's content; made anew at each opening. It starts with what holds then, and keeps its words as it fades. */
function Choice({ first }: { first: Ref<HTMLButtonElement> }) {
  // The store's getState serves as the initializer, so React calls it once per mount and later
  // store changes don't reach this component. With a live subscription, applying the first choice
  // would set firstRunComplete and turn 'Continue' into 'Use Essentials' while the dialog is still
  // fading.
  const [{ mode, useCases, alwaysShow, firstRunComplete, applySelection, closePicker }] = useState(
    interfaceModeStore.getState,
  );
  // Ticks the union of both lists: useCases ['files'] with alwaysShow ['websites'] opens with two
  // boxes ticked. If both are empty, the defaults are ticked instead.
  const [checked, setChecked] = useState<ReadonlySet<UseCaseId>>(() => {
    const chosen = new Set([...useCases, ...alwaysShow]);
    return chosen.size > 0 ? chosen : new Set(defaultUseCases);
  });
  const isEmpty = checked.size === 0;
  // Filtering useCaseIds gives a fixed order whatever the order of clicks: security, then data, is
  // sent as ['data', 'security']. Showing everything sends the ticks as well, so they are there
  // again when the picker reopens, and it stays possible with nothing ticked.
  const apply = (showEverything: boolean) =>
    applySelection({
      useCases: useCaseIds.filter((id) => checked.has(id)),
      showEverything,
    });

  return (
    <>
      <FramedDialogHeader>
        <DialogTitle>What do you use S3 for?</DialogTitle>
        <DialogDescription>
          Corvane shows the tools for what you pick and keeps the rest out of the way. Everything stays one{' '}
          <KeyHint>{shortcutLabel('⌘K')}</KeyHint> away, and you can change this any time.
        </DialogDescription>
      </FramedDialogHeader>
      <DialogBody>
        <fieldset className="grid gap-2 sm:grid-cols-2">
          <legend className="sr-only">Use cases</legend>
          {useCaseOptions.map((option, index) => (
            <UseCaseCard
              key={option.id}
              option={option}
              isChecked={checked.has(option.id)}
              onCheckedChange={(isChecked) => {
                // Builds a new set instead of changing the old one, since React skips the update
                // when it gets the same object. Unticking 'files' in {files, data} leaves {data}.
                const others = [...checked].filter((id) => id !== option.id);
                setChecked(new Set(isChecked ? [...others, option.id] : others));
              }}
              checkbox={index === 0 ? first : undefined}
            />
          ))}
        </fieldset>
        <p role="status" className="mt-3 text-muted text-xs">
          {isEmpty
            ? 'Pick at least one, or choose Show everything.'
            : 'Browsing, uploading, downloading, previewing and sharing are always included.'}
        </p>
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="ghost" className="-ml-3 mr-auto" onClick={closePicker}>
          {firstRunComplete ? 'Cancel' : 'Skip for now'}
        </Button>
        <Button
          variant="outline"
          aria-pressed={firstRunComplete && mode === 'everything'}
          onClick={() => apply(true)}
        >
          Show everything
        </Button>
        <Button disabled={isEmpty} onClick={() => apply(false)}>
          {firstRunComplete ? 'Use Essentials' : 'Continue'}
        </Button>
      </FramedDialogFooter>
    </>
  );
}

interface UseCaseCardProps {
  option: UseCaseOption;
  isChecked: boolean;
  onCheckedChange(isChecked: boolean): void;
  /**
   * Undefined for all cards but the first, which receives the initial focus.
   */
  checkbox: Ref<HTMLButtonElement> | undefined;
}

/**
 * The label wraps the card, so a click anywhere on it toggles the checkbox. Explicit ARIA
 * references keep the checkbox's name to the title and make the rest its description; otherwise
 * the whole card's text would become the name. A checkbox state other than true, such as
 * 'indeterminate', counts as unticked.
 */
function UseCaseCard({ option, isChecked, onCheckedChange, checkbox }: UseCaseCardProps) {
  const { id, title, description, includes } = option;
  const Icon = icons[id];
  return (
    <label
      htmlFor={`use-case-${id}`}
      data-state={isChecked ? 'checked' : 'unchecked'}
      className="flex gap-3 rounded-md border border-line-strong p-3 transition-colors hover:border-muted data-[state=checked]:border-accent"
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
      <span className="min-w-0 flex-1">
        <span id={`use-case-${id}-title`} className="block font-medium">
          {title}
        </span>
        <span id={`use-case-${id}-description`} className="text-muted text-xs">
          <span className="mt-0.5 block text-ink">{description}</span>
          <span className="mt-1 block">{includes}.</span>
        </span>
      </span>
      <Checkbox
        ref={checkbox}
        id={`use-case-${id}`}
        className="mt-0.5"
        checked={isChecked}
        onCheckedChange={(state) => onCheckedChange(state === true)}
        aria-labelledby={`use-case-${id}-title`}
        aria-describedby={`use-case-${id}-description`}
      />
    </label>
  );
}
