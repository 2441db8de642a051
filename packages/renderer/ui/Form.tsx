import { Slot } from 'radix-ui';
import { type ComponentProps, createContext, useContext, useId } from 'react';
import {
  Controller,
  type ControllerProps,
  type FieldPath,
  type FieldValues,
  FormProvider,
  useFormContext,
  useFormState,
} from 'react-hook-form';
import { FieldHint, type FieldHintProps } from './FieldHint.tsx';
import { Label } from './Label.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

/** Gives a form's state, `{...useForm()}`, to the fields within it. */
export const Form = FormProvider;

const FieldName = createContext<string | undefined>(undefined);
const ItemId = createContext('');

/** Connects one field to the form; `render` draws its `FormItem`. */
export function FormField<
  Values extends FieldValues = FieldValues,
  Name extends FieldPath<Values> = FieldPath<Values>,
  Transformed = Values,
>(props: ControllerProps<Values, Name, Transformed>) {
  return (
    <FieldName value={props.name}>
      <Controller {...props} />
    </FieldName>
  );
}

/** A field with its label, control, description and message. */
export function FormItem({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <ItemId value={useId()}>
      <div data-slot="form-item" className={mergeClassNames('grid gap-1.5', className)} {...rest} />
    </ItemId>
  );
}

/** The state of the enclosing field, and the ids that bind its parts to each other. */
export function useFormField() {
  const name = useContext(FieldName);
  const id = useContext(ItemId);
  if (name === undefined) throw new Error('useFormField should be used within <FormField>');
  const { getFieldState } = useFormContext();
  const state = getFieldState(name, useFormState({ name }));
  return {
    id,
    name,
    formItemId: `${id}-form-item`,
    formDescriptionId: `${id}-form-item-description`,
    formMessageId: `${id}-form-item-message`,
    ...state,
  };
}

/** Names the field. */
export function FormLabel(props: ComponentProps<typeof Label>) {
  return <Label htmlFor={useFormField().formItemId} {...props} />;
}

/** Binds the one control within it to the field's label, description and message. */
export function FormControl(props: ComponentProps<typeof Slot.Root>) {
  const { error, formItemId, formDescriptionId, formMessageId } = useFormField();
  return (
    <Slot.Root
      id={formItemId}
      aria-describedby={error ? `${formDescriptionId} ${formMessageId}` : formDescriptionId}
      aria-invalid={!!error}
      {...props}
    />
  );
}

/** Says what belongs into the field. */
export function FormDescription(props: FieldHintProps) {
  return <FieldHint id={useFormField().formDescriptionId} {...props} />;
}

/** What is wrong with the field, or else its children. */
export function FormMessage({ children, ...rest }: FieldHintProps) {
  const { error, formMessageId } = useFormField();
  const message = error ? error.message : children;
  if (!message) return null;
  return (
    <FieldHint id={formMessageId} variant={error ? 'error' : 'description'} {...rest}>
      {message}
    </FieldHint>
  );
}
