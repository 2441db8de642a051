export { Button, type ButtonProps, buttonVariants } from './Button.tsx';
export { mergeClassNames } from './mergeClassNames.ts';
export { Spinner } from './Spinner.tsx';
