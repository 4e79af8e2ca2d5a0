import { useEffect } from 'react';

import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { Button, Spoken } from '../../../ui/widgets';
import { CardGap, CardLine } from '../../orders/CardLine';
import type { InvoiceDocumentClient } from './createAndroidInvoiceDocumentClient';
import { createInvoiceDocuments, type InvoiceOfDocuments } from './createInvoiceDocuments';

export interface AndroidInvoiceDocumentsProps {
  record: InvoiceOfDocuments;
  client: InvoiceDocumentClient;
  /** False while the list is read again: what has begun goes on, and nothing else begins. */
  ready?: boolean;
  onAccessDenied?: (status: 401 | 403) => void;
}

export function AndroidInvoiceDocuments(props: AndroidInvoiceDocumentsProps) {
  const { record, client, ready = true, onAccessDenied } = props;
  const deny = useLatest(onAccessDenied);
  const [{ disabled, message, providerOffered }, documents] = useController(
    () => createInvoiceDocuments(record, client, (status) => deny.current?.(status)),
    [record.id, record.orderId, record.sourcePage, client, client.providerDownloadEnabled],
  );
  useEffect(() => {
    if (!ready) documents.forget();
  }, [documents, ready]);
  const offersProvider = providerOffered && client.providerDownloadEnabled;
  const button = (title: string, act: () => Promise<void>) => (
    <Button
      key={title}
      title={title}
      variant="light"
      disabled={disabled || !ready}
      onPress={() => void act()}
    />
  );

  return (
    <>
      {client.native && (
        <>
          {button('保存原票到文件', () => documents.save('stored', false))}
          {button('保存并用本机应用查看', () => documents.save('stored', true))}
          {offersProvider && button('领取并保存原票', () => documents.save('provider', false))}
        </>
      )}
      {button('查看电子发票', () => documents.viewInvoice('stored'))}
      {offersProvider && button('向开票服务领取原票', () => documents.viewInvoice('provider'))}
      {record.adjustments.map(({ id }, at) =>
        button(`查看冲减票据 ${at + 1}`, () => documents.viewAdjustment(id)),
      )}
      {message !== '' && (
        <Spoken>
          <CardGap />
          <CardLine>{message}</CardLine>
        </Spoken>
      )}
    </>
  );
}
