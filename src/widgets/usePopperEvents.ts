import {
  type FocusEvent,
  type HTMLAttributes,
  type MouseEvent,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react';
import { areKeysFree } from './freeKeys';
import { useNewestPopup } from './newestPopup';
import { followToPopup, wayLeftMs } from './wayToPopup';

export type PopperEvent = 'hover' | 'click' | 'focus';

interface PopperRules {
  readonly on: readonly PopperEvent[];
  readonly hoverable: boolean;
  /** It follows the keyboard's focus as it follows the pointer. */
  readonly followsFocus: boolean;
  readonly instantShow: boolean;
  readonly hideOnScroll: boolean;
  readonly disabled: boolean;
  readonly onClose?: () => void;
}

const OPEN_DELAY_MS = 500;
const INSTANT_OPEN_DELAY_MS = 50;

/** What is typed into, or was just chosen from: the entries of a menu reach beyond the popup. */
const IN_USE = 'textarea, input:not([type="checkbox"], [type="radio"]), [role="gridcell"], [aria-haspopup]';

/** Texts are typed undisturbed. */
const KEYBOARD_FOCUS = ':focus-visible:not(textarea, input:not([type="checkbox"], [type="radio"]))';

/** Moves of the pointer and of the focus that are meant for a popup with something to click, and not for one around it. */
const taken = new WeakSet<Event>();

/** Opens and closes a popup by what happens to its trigger and to the popup itself. */
export const usePopperEvents = (popup: RefObject<HTMLElement | null>, rules: PopperRules) => {
  const { on, hoverable, followsFocus, instantShow, hideOnScroll, disabled, onClose } = rules;
  const [isShown, setShown] = useState(false);
  /** Keeps the popup as it is, though it was about to open or to close. */
  const stay = useRef(() => {});
  useEffect(() => () => stay.current(), []);

  const show = (shown: boolean, delay = 0) => {
    stay.current();
    if (delay > 0) {
      // Until then the pointer may be on its way to another popup.
      const timer = setTimeout(() => show(shown, shown ? wayLeftMs() : 0), delay);
      stay.current = () => clearTimeout(timer);
      return;
    }
    setShown(shown);
    if (!shown) onClose?.();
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
  const around = useNewestPopup(isShown && followsPointer && !disabled, () => {
    if (!popup.current?.contains(document.activeElement)) setShown(false);
  });
  const closeDelay = instantShow ? 70 : 1;
  const isInUse = () => Boolean(popup.current?.querySelector(':focus')?.matches(IN_USE));

  const pointedAt = useRef<MouseEvent | null>(null);
  const take = ({ nativeEvent }: MouseEvent | FocusEvent) => {
    if (hoverable && !disabled) taken.add(nativeEvent);
  };
  const pointAt = (event: MouseEvent) => {
    if (taken.has(event.nativeEvent)) {
      if (pointedAt.current && followsPointer) show(false);
      pointedAt.current = null;
      return;
    }
    take(event);
    const isNew = followsPointer && !pointedAt.current;
    pointedAt.current = event;
    if (isNew && isShown) stay.current();
    else if (isNew) show(true, instantShow ? INSTANT_OPEN_DELAY_MS : OPEN_DELAY_MS);
  };
  const onLeaveTrigger = (event: MouseEvent) => {
    const from = pointedAt.current ?? event;
    pointedAt.current = null;
    if (!followsPointer || isInUse()) return;
    if (!isShown || !hoverable || !popup.current) return show(false, closeDelay);
    stay.current();
    stay.current = followToPopup(popup.current, from, event, () => show(false));
  };
  const onBlur = ({ relatedTarget, currentTarget }: FocusEvent<HTMLElement>) => {
    // Nothing else has the focus: the user is in another window, or has clicked on the ground of the popup or its panel.
    if (!relatedTarget || relatedTarget.contains(currentTarget)) return;
    const isInside = currentTarget.contains(relatedTarget) || popup.current?.contains(relatedTarget);
    if (!isInside && (followsPointer || on.includes('focus'))) show(false);
  };
  const triggerEvents: HTMLAttributes<HTMLElement> = {
    // A trigger that appears under a resting pointer opens nothing until the pointer moves.
    onMouseEnter: (event) => (isShown || event.movementX || event.movementY) && pointAt(event),
    onMouseMove: pointAt,
    onMouseLeave: onLeaveTrigger,
    onClick: ({ target }) => {
      // The pointer over it has opened it already: a click means the popup, not its end.
      if (on.includes('click')) show(followsPointer || !isShown);
      else if (!(target as Element).matches('input')) show(false);
    },
    onFocus: (event) => {
      if (isDismissed.current) return;
      const isMeant = followsPointer && followsFocus && event.target.matches(KEYBOARD_FOCUS);
      if (!on.includes('focus') && !isMeant) return;
      show(!taken.has(event.nativeEvent));
      take(event);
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
    onMouseEnter: () => hoverable && stay.current(),
    onMouseMove: take,
    onFocus: take,
    onMouseLeave: () => followsPointer && !isInUse() && show(false, closeDelay),
    onMouseDown: (event) => {
      // The field that opened it keeps the focus, and with it the popup.
      if (on.includes('focus') && !(event.target as Element).matches('input, textarea'))
        event.preventDefault();
    },
    onBlur,
  };
  return { isShown, show, dismiss, around, triggerEvents, popupEvents };
};
