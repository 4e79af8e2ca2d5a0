import { Fragment } from 'react';

import {
  AndroidPageSummary,
  AndroidSectionHeading,
  AndroidServiceGroup,
  AndroidServiceRow,
} from '../../ui/pageChrome';
import { accountServices, type AccountServicesOptions } from './accountServices';

export function AndroidAccountServices(props: AccountServicesOptions) {
  return (
    <>
      {props.fullSandboxAcceptanceEnabled && (
        <AndroidPageSummary>
          当前为测试模式：钻石支付、订单和提现仅作模拟，不发生真实交易。
        </AndroidPageSummary>
      )}
      {accountServices(props).map(({ heading, rows }) => (
        <Fragment key={heading}>
          <AndroidSectionHeading>{heading}</AndroidSectionHeading>
          <AndroidServiceGroup>
            {rows.map((row) => (
              <AndroidServiceRow key={row.title} {...row} />
            ))}
          </AndroidServiceGroup>
        </Fragment>
      ))}
    </>
  );
}
