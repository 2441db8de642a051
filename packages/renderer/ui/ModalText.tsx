import type { Dialog } from 'radix-ui';
import type { ComponentProps, ComponentType } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { visibleNode } from './visibleNode.ts';

type TitleProps = ComponentProps<typeof Dialog.Title>;
type DescriptionProps = ComponentProps<typeof Dialog.Description>;

/** The title of a modal surface of the given kind, with room for the button in the corner. An icon can stand before it. */
export function ModalTitle({
  of: Title,
  className,
  children,
  ...rest
}: TitleProps & { of: ComponentType<TitleProps> }) {
  return (
    <Title className={mergeClassNames(titleLook, className)} {...rest}>
      {visibleNode(children)}
    </Title>
  );
}

/** What a modal surface of the given kind is for. */
export function ModalDescription({
  of: Description,
  className,
  children,
  ...rest
}: DescriptionProps & { of: ComponentType<DescriptionProps> }) {
  return (
    <Description className={mergeClassNames('text-pretty text-muted text-sm', className)} {...rest}>
      {visibleNode(children)}
    </Description>
  );
}

const titleLook = [
  'pr-8 font-semibold text-lg',
  '[&>svg:not([class*=size-])]:size-5 [&>svg]:-mt-1 [&>svg]:mr-2 [&>svg]:inline-block',
].join(' ');
