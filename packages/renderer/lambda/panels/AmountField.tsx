import { type ComponentProps, useState } from 'react';
import { TextField } from '../../ui/index.ts';

interface Props extends Omit<ComponentProps<typeof TextField>, 'type' | 'value' | 'onChange' | 'onBlur'> {
  value: number;
  /** What an empty field counts as. */
  ifEmpty: number;
  onChange: (value: number) => void;
}

/** A number that there always is. The field shows what is typed until it is left, so that it can be emptied for another. */
export function AmountField({ value, ifEmpty, onChange, ...rest }: Props) {
  const [typed, setTyped] = useState<string>();
  return (
    <TextField
      {...rest}
      type="number"
      value={typed ?? value}
      onChange={(text) => {
        setTyped(text);
        onChange(Number(text) || ifEmpty);
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
