import { Check, Copy } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { IconButton } from './IconButton.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { useToast } from './Toast.tsx';

interface PropertyRowProps {
  label: string;
  value: ReactNode;
  /** What the row's copy button copies. */
  copyable?: string;
  mono?: boolean;
  /** Puts the value under the label. */
  multiline?: boolean;
}

/** One labelled value of a details list. */
export function PropertyRow({ label, value, copyable, mono = false, multiline = false }: PropertyRowProps) {
  return (
    <div
      className={
        multiline ? 'grid gap-1 py-1.5' : 'grid min-h-8 grid-cols-[110px_1fr_auto] items-center gap-2 py-0.5'
      }
    >
      <div className="text-muted text-xs">{label}</div>
      <div className={mergeClassNames('wrap-anywhere min-w-0 select-text', mono && 'font-mono text-code')}>
        {value}
      </div>
      {copyable && !multiline && <CopyButton label={label} text={copyable} />}
    </div>
  );
}

/** Shows for a moment that it has copied the text. */
function CopyButton({ label, text }: { label: string; text: string }) {
  const { push } = useToast();
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (!copies) return;
    const timer = setTimeout(() => setCopies(0), 1500);
    return () => clearTimeout(timer);
  }, [copies]);

  const copy = async () => {
    try {
      await api.writeClipboardText(text);
      setCopies((count) => count + 1);
      push({ variant: 'success', title: 'Copied', message: text });
    } catch {
      setCopies(0);
      push({
        variant: 'error',
        title: 'Copy Failed',
        message: 'Could not copy. Select and copy the value manually.',
      });
    }
  };

  return (
    <IconButton label={`Copy ${label}`} className="size-6" onClick={copy}>
      {copies ? <Check className="text-success" /> : <Copy className="text-muted" />}
    </IconButton>
  );
}
