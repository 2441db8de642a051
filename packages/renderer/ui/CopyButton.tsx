import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { IconButton } from './IconButton.tsx';
import { useCopyText } from './useCopyText.ts';

interface CopyButtonProps {
  /** The button's name, as in "Copy ARN". */
  label: string;
  /** Its tooltip, for a long name. */
  title?: string;
  text: string;
  /** What the notice says below "Copied"; the text itself by default. */
  message?: string;
  /** What it says when the clipboard refuses. */
  failure?: string;
}

/** Copies the text, and shows for a moment that it has. */
export function CopyButton({
  label,
  title = label,
  text,
  message = text,
  failure = 'Could not copy. Select and copy the value manually.',
}: CopyButtonProps) {
  const copyText = useCopyText();
  const [copied, setCopied] = useState<{ text: string }>();
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(undefined), 1500);
    return () => clearTimeout(timer);
  }, [copied]);

  const copy = async () => {
    const isCopied = await copyText(text, {
      copied: { title: 'Copied', message },
      failed: { message: failure },
    });
    setCopied(isCopied ? { text } : undefined);
  };

  return (
    <IconButton label={label} title={title} className="size-6" disabled={!text} onClick={copy}>
      {copied?.text === text ? <Check className="text-success" /> : <Copy className="text-muted" />}
    </IconButton>
  );
}
