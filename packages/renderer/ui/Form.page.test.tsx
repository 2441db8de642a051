/*
 * Takes a form with one required field through a failed submit and its correction. The zod schema
 * yields the message, react-hook-form keeps it as the field's state, and the form parts turn that
 * into ids, ARIA attributes and an alert. The steps build on each other: the typing at the end
 * relies on the focus that the failed submit has set.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useForm } from 'react-hook-form';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { z } from 'zod';
import {
  Button,
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  Input,
} from './index.ts';

/**
 * The default '' has length 0 and fails; a single letter is enough to pass.
 */
const schema = z.object({ name: z.string().min(1, 'Profile name is required') });

function ProfileForm() {
  const form = useForm({ resolver: zodResolver(schema), defaultValues: { name: '' } });
  return (
    <Form {...form}>
      <form onSubmit={form.handleSubmit(() => {})}>
        <FormField
          control={form.control}
          name="name"
          render={({ field }) => (
            <FormItem>
              <FormLabel>Profile name</FormLabel>
              <FormControl>
                <Input {...field} />
              </FormControl>
              <FormDescription>As in “production”.</FormDescription>
              <FormMessage />
            </FormItem>
          )}
        />
        <Button type="submit">Create</Button>
      </form>
    </Form>
  );
}

test('binds a field to its label, its description and what is wrong with it', async () => {
  await render(<ProfileForm />);
  const field = page.getByRole('textbox', { name: 'Profile name' });
  await expect.element(field).toHaveAccessibleDescription('As in “production”.');
  await page.getByRole('button').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Profile name is required');
  // `FormControl` adds the message's id after the description's only while there is an error,
  // hence the longer text in this order.
  await expect.element(field).toHaveAccessibleDescription('As in “production”. Profile name is required');
  await expect.element(field).toBeInvalid();
  // After a failed submit react-hook-form focuses the faulty field, through the ref that
  // `{...field}` hands to the input.
  await expect.element(field).toHaveFocus();
  // Once submitted, the form validates again on each change by default, so the error goes without
  // a second submit.
  await userEvent.keyboard('production');
  await expect.element(field).toBeValid();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
