import { expect, test } from 'vitest';
import { MemoryValues } from '../../../../tests/stand-ins/memory-values';
import { checkedAddress, HubAddresses } from './hub-addresses';

test('only an address that can exist is tried', () => {
  const addresses = {
    '192.168.1.10:8080': [true, true],
    '192.168.001.010:08080': [true, true],
    '10.0.0.1': [false, false],
    'ws://10.0.0.1:80': [false, false],
    '192.168.1.256:80': [true, false],
    '10.0.0.1:0': [true, false],
    '10.0.0.1:65536': [true, false],
  };
  for (const [address, [formed, valid]] of Object.entries(addresses)) {
    expect(checkedAddress(address), address).toEqual({ formed, valid });
  }
});

test('the last three hubs stand newest first, each once', () => {
  const values = new MemoryValues();
  for (const address of ['a', 'b', 'c', 'a', 'd']) new HubAddresses(values).add(address);
  expect(new HubAddresses(values).get()).toEqual(['d', 'a', 'c']);
  expect(new HubAddresses(values).delete(1)).toEqual(['d', 'c']);
});
