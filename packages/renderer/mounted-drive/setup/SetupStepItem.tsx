/*
 * Shows one setup step with its state icon, commands to copy, notes and links to official pages.
 * The status of the step decides how much appears: commands and notes disappear once it is done.
 * Commands are copied for the user to run and are not run here, and each one keeps its own
 * short-lived "Copied" state.
 */
import {
  isOfficialSetupUrl,
  type SetupCommand,
  type SetupStep,
} from '@corvane/bridge/mounted-drive/setup.ts';
import { CircleAlert, CircleCheck, CircleDashed, ExternalLink } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';

/** One step of the setup. What is done keeps only its links. */
export function SetupStepItem({ step, position }: { step: SetupStep; position: number }) {
  const isDone = step.status === 'done';
  // Links that fail the official check are dropped before anything is drawn, so no button for them
  // exists. If none pass, the whole row of links is left out.
  const links = step.links.filter(({ url }) => isOfficialSetupUrl(url));
  return (
    <li className="flex gap-2.5 rounded-md border border-line px-3 py-2.5">
      <SetupStepIcon status={step.status} />
      <div className="grid min-w-0 flex-1 gap-2">
        <div>
          <h4 className="font-medium">
            {position}. {step.title}
          </h4>
          <p className="wrap-anywhere select-text text-muted">{step.description}</p>
        </div>
        {!isDone && step.commands.map((command) => <Command key={command.label} {...command} />)}
        {!isDone && step.notes.length > 0 && (
          <ul className="grid list-disc gap-1 pl-4 text-muted text-xs">
            {step.notes.map((note) => (
              <li key={note} className="wrap-anywhere select-text">
                {note}
              </li>
            ))}
          </ul>
        )}
        {links.length > 0 && (
          <div className="flex flex-wrap gap-2">
            {links.map(({ label, url }) => (
              <Button
                key={url}
                variant="outline"
                size="sm"
                aria-label={`Open official page: ${label}`}
                onClick={() => openExternalLink(url)}
              >
                {label}
                <ExternalLink aria-hidden />
              </Button>
            ))}
          </div>
        )}
      </div>
    </li>
  );
}

/**
 * Any status other than done or warning gets the dashed "To do" icon. The labels carry the meaning
 * for screen readers, as the icons have no text beside them.
 */
function SetupStepIcon({ status }: Pick<SetupStep, 'status'>) {
  const className = 'mt-0.5 size-4 shrink-0';
  if (status === 'done') return <CircleCheck aria-label="Done" className={`${className} text-success`} />;
  if (status === 'warning')
    return <CircleAlert aria-label="Needs attention" className={`${className} text-warning`} />;
  return <CircleDashed aria-label="To do" className={`${className} text-muted`} />;
}

function Command({ label, command, shell }: SetupCommand) {
  // Counts copies instead of holding true or false, because each new number restarts the effect
  // below. A copy at 0 ms and another at 1000 ms keep "Copied" until 2500 ms; a boolean would stay
  // true and let the first timer end it at 1500 ms.
  const [isCopied, setCopied] = useState(0);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(0), 1500);
    // Also stops the timer when the command disappears, for example when its step becomes done.
    return () => clearTimeout(timer);
  }, [isCopied]);
  // A refused clipboard write sets the count to 0, so "Copied" never stands for a failed attempt.
  const copy = () =>
    api.writeClipboardText(command).then(
      () => setCopied((times) => times + 1),
      () => setCopied(0),
    );
  return (
    <div className="grid gap-1">
      <div className="flex items-center justify-between gap-2 text-xs">
        <span>
          {label} <span className="text-muted">({shell.toUpperCase()})</span>
        </span>
        <Button variant="ghost" size="sm" aria-label={`Copy command: ${label}`} onClick={copy}>
          {isCopied ? 'Copied' : 'Copy'}
        </Button>
      </div>
      <code className="block select-text overflow-x-auto whitespace-pre rounded-sm border border-line bg-canvas px-2 py-1.5 text-xs">
        {command}
      </code>
    </div>
  );
}
