import { Braces } from 'lucide-react';
import { Button, CopyButton } from '../../ui/index.ts';
import { prettyJson } from '../editing/prettyJson.ts';
import { policyFault } from '../policy-checks/policyFault.ts';

interface Props {
  text: string;
  /** Missing when the text is only to be read. */
  onChange?: ((text: string) => void) | undefined;
}

/** What can be done with the whole text of a policy. */
export function PolicyTextBar({ text, onChange }: Props) {
  return (
    <div className="flex items-center gap-1">
      {onChange && (
        <Button
          variant="ghost"
          size="sm"
          disabled={policyFault(text) !== undefined}
          onClick={() => onChange(prettyJson(text))}
        >
          <Braces aria-hidden />
          Format JSON
        </Button>
      )}
      <CopyButton
        label="Copy policy"
        title="Copy policy to clipboard"
        text={text}
        message="The policy is on the clipboard."
      />
    </div>
  );
}
