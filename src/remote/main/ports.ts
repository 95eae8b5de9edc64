import { SettingsRecord } from '../../model/records';

const { defaults } = SettingsRecord;

/** Where other programs reach this one. Several on one computer have ports of their own. */
export const serverPorts = () => ({
  httpPort: Number(process.env.TAVREL_HTTP_PORT) || defaults.httpPort,
  mqttPort: Number(process.env.TAVREL_MQTT_PORT) || defaults.mqttPort,
});
