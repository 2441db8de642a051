/** A line of the icon's menu. One that does nothing is greyed. */
export interface TrayItem {
  label: string;
  onClick?: () => void;
}

/** What the icon says and does. */
export interface TrayView {
  tooltip: string;
  /** Groups of lines, with a separator between them. */
  menu: readonly (readonly TrayItem[])[];
  onClick(): void;
}

export interface TrayOptions {
  /** The program's name. */
  name: string;
  /** The file with the program's icon in its small sizes. */
  icon: string;
}

/** An icon that the desktop was asked to show. */
export interface TrayLink {
  update(view: TrayView): void;
  /** Takes the icon away; nothing more is heard of it. */
  close(): void;
}
