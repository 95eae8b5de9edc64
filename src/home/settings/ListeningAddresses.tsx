/*
 * Tells the port and the hosts at which a server listens, asking for the network addresses once on
 * mounting.
 */
import { useEffect, useState } from 'react';
import { request } from '../../messages/window/messages';
import styles from './SettingsPage.module.css';

/** Where other programs reach this one. */
export const ListeningAddresses = ({ port }: { port: number }) => {
  const [addresses, setAddresses] = useState<readonly string[]>([]);
  useEffect(() => {
    // Until the answer comes, or if it fails, localhost is listed alone.
    request('networkAddresses').then(setAddresses, (error: Error) =>
      console.error(`network addresses: ${error.message}`),
    );
  }, []);
  return (
    <p className={styles.listening}>
      Listening on port {port} at {['localhost', ...addresses].join(', ')}
    </p>
  );
};
