import { CopyButton } from '../ui/index.ts';

interface Props {
  /** What it is, as in "policy". */
  what: string;
  text: string;
}

/** Copies the text of a setting. */
export function CopySettingButton({ what, text }: Props) {
  return (
    <CopyButton
      label={`Copy ${what}`}
      title={`Copy ${what} to clipboard`}
      text={text}
      message={`The ${what} is on the clipboard.`}
      failure={`Could not copy ${what} to clipboard.`}
    />
  );
}
