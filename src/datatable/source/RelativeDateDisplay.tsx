/*
 * Shows a time as a relative and a full date, as a button if a click handler is given. The text
 * waits for the date functions to load and is then renewed by a timer.
 */
import { UnstyledButton } from '@mantine/core';
import { useEffect, useReducer, useState } from 'react';
import { formatDate, loadDates, relativeDate } from '../../variables/dates';
import styles from './RelativeDateDisplay.module.css';

interface RelativeDateDisplayProps {
  /** In milliseconds. */
  readonly importDate: number;
  readonly verbPrefix: string;
  readonly onClick?: () => void;
}

const REFRESH_MS = 30_000;

/** How long ago something was done, and when. */
export const RelativeDateDisplay = ({ importDate, verbPrefix, onClick }: RelativeDateDisplayProps) => {
  const [areDatesLoaded, setDatesLoaded] = useState(false);
  // The count is never read; raising it only forces a render, so that the relative time moves on.
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    void loadDates().then(() => setDatesLoaded(true));
    const timer = setInterval(refresh, REFRESH_MS);
    return () => clearInterval(timer);
  }, []);
  // Also catches NaN, and comes after the hooks so that their order holds.
  if (!(importDate > 0)) return null;
  const date = new Date(importDate);
  // False until the dates are loaded, which leaves the element empty.
  const text = areDatesLoaded && (
    <>
      {verbPrefix} <bdi>{relativeDate(date)}</bdi>...
      <br />
      <bdi>{formatDate(date, 'lll')}</bdi>
    </>
  );
  if (!onClick) return <div className={styles.date}>{text}</div>;
  return (
    <UnstyledButton className={styles.date} onClick={onClick}>
      {text}
    </UnstyledButton>
  );
};
