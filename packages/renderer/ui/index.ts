export { Acknowledgement } from './Acknowledgement.tsx';
export { Alert, AlertDescription, AlertTitle } from './Alert.tsx';
export {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog.tsx';
export { AttentionDot } from './AttentionDot.tsx';
export { askToConfirm, QuestionHost } from './askToConfirm.tsx';
export { Badge, type BadgeProps } from './Badge.tsx';
export { BucketIcon } from './BucketIcon.tsx';
export { BusyOverlay } from './BusyOverlay.tsx';
export { Button, type ButtonProps, buttonVariants } from './Button.tsx';
export { Checkbox } from './Checkbox.tsx';
export { ChoiceField } from './ChoiceField.tsx';
export { CollapsibleSection } from './CollapsibleSection.tsx';
export { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog.tsx';
export { CopyButton } from './CopyButton.tsx';
export { closeByEscape } from './closeByEscape.ts';
export { DataTable } from './DataTable.tsx';
export {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from './Dialog.tsx';
export {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from './DropdownMenu.tsx';
export { ExactName } from './ExactName.tsx';
export { Field } from './Field.tsx';
export { FieldHint } from './FieldHint.tsx';
export {
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  useFormField,
} from './Form.tsx';
export { FramedAcknowledgement } from './FramedAcknowledgement.tsx';
export {
  DialogBody,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
} from './FramedDialog.tsx';
export { LazyUiFoundationView } from './foundation/LazyUiFoundationView.tsx';
export { HintArea } from './HintArea.tsx';
export { IconButton } from './IconButton.tsx';
export { InlineNotice, NoticeButton } from './InlineNotice.tsx';
export { Input } from './Input.tsx';
export { ItemName } from './ItemName.tsx';
export { KeyHint } from './KeyHint.tsx';
export { KeyName } from './KeyName.tsx';
export { Label } from './Label.tsx';
export { LazyCodeEditor } from './LazyCodeEditor.tsx';
export { LazyPolicyCodeEditor } from './LazyPolicyCodeEditor.tsx';
export { ModeSwitch } from './ModeSwitch.tsx';
export { mergeClassNames } from './mergeClassNames.ts';
export { focusSurface } from './modal.tsx';
export { NumberField } from './NumberField.tsx';
export { ObstacleButton } from './ObstacleButton.tsx';
export { OptionCard } from './OptionCard.tsx';
export { PageState } from './PageState.tsx';
export { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
export { Progress } from './Progress.tsx';
export { PropertyRow } from './PropertyRow.tsx';
export { RadioGroup, RadioGroupItem, RadioGroupOption } from './RadioGroup.tsx';
export { RowButton } from './RowButton.tsx';
export { runOnCommandEnter } from './runOnCommandEnter.ts';
export { ScrollArea, ScrollBar } from './ScrollArea.tsx';
export { SearchField } from './SearchField.tsx';
export { Section, SectionTitle } from './Section.tsx';
export {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from './Select.tsx';
export { SelectBox } from './SelectBox.tsx';
export { Separator } from './Separator.tsx';
export {
  Sheet,
  SheetClose,
  SheetContent,
  SheetDescription,
  SheetHeader,
  SheetOverlay,
  SheetPortal,
  SheetTitle,
  SheetTrigger,
} from './Sheet.tsx';
export { Skeleton } from './Skeleton.tsx';
export { Slider } from './Slider.tsx';
export { Spinner } from './Spinner.tsx';
export { SplitSeparator } from './SplitSeparator.tsx';
export { StatusBadge } from './StatusBadge.tsx';
export { StatusPill } from './StatusPill.tsx';
export { SuggestingInput } from './SuggestingInput.tsx';
export { Switch } from './Switch.tsx';
export { shortenName } from './shortenName.ts';
export { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from './Table.tsx';
export { Tabs, TabsContent, TabsList, TabsTrigger } from './Tabs.tsx';
export { Textarea } from './Textarea.tsx';
export { TextField } from './TextField.tsx';
export { LastingNotice, ToastProvider, useToast } from './Toast.tsx';
export {
  ToolDialogBody,
  ToolDialogContent,
  ToolDialogFooter,
  ToolDialogHeader,
  ToolDialogOutput,
  ToolDialogPanel,
  ToolDialogStatusBar,
  ToolDialogToolbar,
} from './ToolDialog.tsx';
export { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './Tooltip.tsx';
export { type ToastRequest, UNTIL_CLOSED } from './toasts.ts';
export { UrlField } from './UrlField.tsx';
export { useCopyText } from './useCopyText.ts';
export { useThemeMode } from './useThemeMode.ts';
export {
  computeRowWindow,
  finiteOr,
  isNearListEnd,
  type ListViewport,
  type RowWindow,
  scrollOffsetForRow,
} from './virtual/rowWindow.ts';
export { measureListViewport, useVirtualRows, type VirtualRows } from './virtual/useVirtualRows.ts';
export { WorkDialog } from './WorkDialog.tsx';
