import { HttpApiPort } from '../httpAddress';

const MqttBrokerPort = 1883;

/** Where other programs reach this one. Several on one computer have ports of their own. */
export const serverPorts = () => ({
  httpPort: Number(process.env.TAVREL_HTTP_PORT) || HttpApiPort,
  mqttPort: Number(process.env.TAVREL_MQTT_PORT) || MqttBrokerPort,
});
