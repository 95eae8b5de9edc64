import { Menu, UnstyledButton } from '@mantine/core';
import { Check, ChevronDown, type LucideIcon } from 'lucide-react';
import {
  type ComponentPropsWithRef,
  createContext,
  type FocusEvent,
  type ReactNode,
  useCallback,
  useContext,
  useRef,
  useState,
} from 'react';
import { DropdownInteractiveItem } from './DropdownInteractiveItem';
import styles from './PanelMenu.module.css';

const StaysOpen = createContext(false);

interface PanelMenuProps {
  /** What can be chosen here, or what is chosen; it stands on the menu's face unless an icon does. */
  readonly name: string;
  /** Says what it is that is chosen, where the name doesn't. */
  readonly caption?: string;
  readonly icon?: LucideIcon;
  /** The side of its face to which it reaches beyond. */
  readonly opens?: 'left' | 'right';
  readonly width?: number;
  /** For what one tries on the label, one choice after the other. */
  readonly staysOpen?: boolean;
  /** Stand above the choices. */
  readonly controls?: ReactNode;
  readonly children?: ReactNode;
}

/** A menu of settings. */
export const PanelMenu = ({
  name,
  caption,
  icon: Icon,
  opens = 'right',
  width = 220,
  staysOpen = false,
  controls,
  children,
}: PanelMenuProps) => {
  const [isOpen, setOpen] = useState(false);
  const face = useRef<HTMLButtonElement>(null);
  const dropdown = useRef<HTMLDivElement>(null);

  const hasControls = Boolean(controls);
  const open = useCallback(
    (element: HTMLDivElement | null) => {
      dropdown.current = element;
      if (hasControls) makeGroup(element);
      showChosen(element);
    },
    [hasControls],
  );

  // Only from inside the menu: a dialog that one of its entries has opened keeps the focus.
  const returnFocus = () => {
    if (dropdown.current?.contains(document.activeElement)) face.current?.focus({ preventScroll: true });
  };
  const closeWhenLeft = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!relatedTarget || relatedTarget === face.current || relatedTarget.contains(currentTarget)) return;
    if (!currentTarget.contains(relatedTarget)) setOpen(false);
  };
  return (
    <Menu
      opened={isOpen}
      onChange={setOpen}
      onClose={returnFocus}
      returnFocus={false}
      position={opens === 'right' ? 'bottom-start' : 'bottom-end'}
      width={width}
      closeOnItemClick={!staysOpen}
      // Beside its face in the page: a popup around it takes the menu for a part of itself.
      withinPortal={false}
      floatingStrategy="fixed"
      alignItemsLabels="none"
    >
      <Menu.Target>
        <UnstyledButton
          ref={face}
          className={Icon ? styles.icon : styles.face}
          title={Icon && name}
          aria-label={caption ? `${caption}: ${name}` : name}
        >
          {Icon ? <Icon /> : <span className="one-line">{name}</span>}
          {!Icon && <ChevronDown />}
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown ref={open} className={styles.menu} onBlur={closeWhenLeft}>
        {controls && <DropdownInteractiveItem>{controls}</DropdownInteractiveItem>}
        <StaysOpen value={staysOpen}>
          {controls && children ? (
            <div role="menu" aria-label={name}>
              {children}
            </div>
          ) : (
            children
          )}
        </StaysOpen>
      </Menu.Dropdown>
    </Menu>
  );
};

/** Nothing but choices may stand in a menu, and what it says of itself can't be replaced by properties. */
const makeGroup = (dropdown: HTMLElement | null): void => {
  dropdown?.setAttribute('role', 'group');
  dropdown?.removeAttribute('aria-orientation');
};

/** A long menu opens at what is chosen. */
const showChosen = (dropdown: HTMLElement | null): void => {
  const chosen = dropdown?.querySelector<HTMLElement>('[aria-checked=true]');
  if (!dropdown || !chosen) return;
  const { top, height } = chosen.getBoundingClientRect();
  dropdown.scrollTop += top + height / 2 - dropdown.getBoundingClientRect().top - dropdown.clientHeight / 2;
};

interface ChoiceProps extends Omit<ComponentPropsWithRef<'button'>, 'onChange' | 'color' | 'value'> {
  readonly isChosen: boolean;
  readonly onChoose: () => void;
  readonly icon?: ReactNode;
}

/** One of several settings of which one holds. */
export const Choice = ({ isChosen, onChoose, onClick, icon, children, ...item }: ChoiceProps) => (
  <Menu.RadioItem
    value=""
    closeMenuOnClick={!useContext(StaysOpen)}
    checked={isChosen}
    checkIcon={<Check />}
    classNames={{ item: styles.choice, itemIndicator: styles.mark }}
    {...item}
    // Also the chosen one can be chosen: it may bring more than its mark says.
    onClick={(event) => {
      onClick?.(event);
      onChoose();
    }}
  >
    <span className={styles.name}>
      {icon}
      {children}
    </span>
  </Menu.RadioItem>
);
