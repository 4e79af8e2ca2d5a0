import { UserInputError } from '../../core/messages/inputErrors';

/** A page of member events that isn't proved to be about the community and the member asked for. */
export class CommunityReportScopeError extends UserInputError {
  constructor() {
    super('暂时无法确认这些记录，请稍后再试');
  }
}

export const incompleteReport = () => new UserInputError('经营记录暂不完整，请重新加载');
