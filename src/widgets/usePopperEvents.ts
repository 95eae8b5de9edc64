import { type FocusEvent, type HTMLAttributes, type RefObject, useEffect, useRef, useState } from 'react';
import { areKeysFree } from './freeKeys';

export type PopperEvent = 'hover' | 'click' | 'focus';

interface PopperRules {
  readonly on: readonly PopperEvent[];
  readonly hoverable: boolean;
  /** It follows the keyboard's focus as it follows the pointer. */
  readonly followsFocus: boolean;
  /** The popup stands apart from its trigger, so that the pointer needs a moment to reach it. */
  readonly isApart: boolean;
  readonly instantShow: boolean;
  readonly hideOnScroll: boolean;
  readonly onClose?: () => void;
}

const OPEN_DELAY_MS = 500;
const INSTANT_OPEN_DELAY_MS = 50;

/** What is typed into, or was just chosen from: the entries of a menu reach beyond the popup. */
const IN_USE = 'textarea, input:not([type="checkbox"], [type="radio"]), [role="gridcell"], [aria-haspopup]';

/** Texts are typed undisturbed. */
const KEYBOARD_FOCUS = ':focus-visible:not(textarea, input:not([type="checkbox"], [type="radio"]))';

/** Opens and closes a popup by what happens to its trigger and to the popup itself. */
export const usePopperEvents = (popup: RefObject<HTMLElement | null>, rules: PopperRules) => {
  const { on, hoverable, followsFocus, isApart, instantShow, hideOnScroll, onClose } = rules;
  const [isShown, setShown] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const show = (shown: boolean, delay = 0) => {
    clearTimeout(timer.current);
    const apply = () => {
      setShown(shown);
      if (!shown) onClose?.();
    };
    if (delay > 0) timer.current = setTimeout(apply, delay);
    else apply();
  };
  /** Escape gives the focus back to the trigger, which then must not open the popup again. */
  const isDismissed = useRef(false);
  const dismiss = () => {
    isDismissed.current = true;
    setTimeout(() => {
      isDismissed.current = false;
    });
    show(false);
  };
  useEffect(() => {
    if (!hideOnScroll || !isShown) return;
    const onScroll = ({ target }: Event) => {
      if (!popup.current?.contains(target as Node)) setShown(false);
    };
    addEventListener('scroll', onScroll, true);
    return () => removeEventListener('scroll', onScroll, true);
  }, [hideOnScroll, isShown, popup]);

  useEffect(() => {
    if (!isShown) return;
    // Nothing has the focus: not even the popup hears the key.
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Escape' && areKeysFree()) setShown(false);
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  }, [isShown]);

  const followsPointer = on.includes('hover');
  const isReachedSlowly = hoverable && (isApart || (instantShow && on.includes('click')));
  // Never at once: the pointer may just be on its way into the popup.
  const closeDelay = isReachedSlowly ? 300 : instantShow ? 70 : 1;

  const isPointedAt = useRef(false);
  const openSoon = () => {
    isPointedAt.current = true;
    if (followsPointer && isShown) clearTimeout(timer.current);
    else if (followsPointer) show(true, instantShow ? INSTANT_OPEN_DELAY_MS : OPEN_DELAY_MS);
  };
  const onMouseLeave = () => {
    isPointedAt.current = false;
    const isInUse = popup.current?.querySelector(':focus')?.matches(IN_USE);
    if (followsPointer && !isInUse) show(false, closeDelay);
  };
  const onBlur = ({ relatedTarget, currentTarget }: FocusEvent<HTMLElement>) => {
    // Nothing else has the focus: the user is in another window, or has clicked on the ground of the popup or its panel.
    if (!relatedTarget || relatedTarget.contains(currentTarget)) return;
    const isInside = currentTarget.contains(relatedTarget) || popup.current?.contains(relatedTarget);
    if (!isInside && (followsPointer || on.includes('focus'))) show(false);
  };
  const triggerEvents: HTMLAttributes<HTMLElement> = {
    // A trigger that appears under a resting pointer opens nothing until the pointer moves.
    onMouseEnter: ({ movementX, movementY }) => (isShown || movementX || movementY) && openSoon(),
    onMouseMove: () => isPointedAt.current || openSoon(),
    onMouseLeave,
    onClick: ({ target }) => {
      // The pointer over it has opened it already: a click means the popup, not its end.
      if (on.includes('click')) show(followsPointer || !isShown);
      else if (!(target as Element).matches('input')) show(false);
    },
    onFocus: ({ target }) => {
      if (isDismissed.current) return;
      if (on.includes('focus') || (followsPointer && followsFocus && target.matches(KEYBOARD_FOCUS)))
        show(true);
    },
    onBlur,
    onKeyDown: (event) => {
      if (event.key !== 'Escape' || !isShown) return;
      event.stopPropagation();
      show(false);
    },
  };
  const popupEvents: HTMLAttributes<HTMLElement> = {
    // What is done in the popup is not done to what it explains.
    onClick: (event) => event.stopPropagation(),
    onPointerDown: (event) => event.stopPropagation(),
    onMouseEnter: () => hoverable && clearTimeout(timer.current),
    onMouseLeave,
    onMouseDown: (event) => {
      // The field that opened it keeps the focus, and with it the popup.
      if (on.includes('focus') && !(event.target as Element).matches('input, textarea'))
        event.preventDefault();
    },
    onBlur,
  };
  return { isShown, show, dismiss, triggerEvents, popupEvents };
};
