/** The models that answer in a group, as its forms show, offer and send them. */
import { type GroupMember, type ModelWithMemberId, realModelId, ServerModel } from '../../servers'

export const memberOf = ({ model, memberId }: ModelWithMemberId): GroupMember => ({
  id: memberId ?? null,
  modelId: realModelId(model),
  modelName: model.shortName,
  avatarUrl: null,
  status: null,
})

/** Members that were taken out of the group stay in its list, so that their answers keep a name. */
export const isPresent = ({ status }: GroupMember): boolean => status !== 2

/** A member whose model has left the list stays, under the name that the group knows it by. */
export function presentMembers(
  members: readonly GroupMember[],
  models: readonly ServerModel[],
): ModelWithMemberId[] {
  return members.filter(isPresent).map(member => ({
    model: models.find(model => realModelId(model) === member.modelId) ?? modelLeft(member),
    memberId: member.id ?? undefined,
  }))
}

function modelLeft({ modelId, modelName, avatarUrl }: GroupMember): ServerModel {
  const known = { id: modelId, name: modelName, category: '', is_chat: true, is_image: false, disabled: true }
  return { ...ServerModel.fromJson({ ...known, avatar_url: avatarUrl }), shortName: modelName }
}

/** What may be chosen: the members as they are, and every model in use that is not among them. */
export function offeredMembers(
  chosen: readonly ModelWithMemberId[],
  present: readonly ModelWithMemberId[],
  models: readonly ServerModel[],
): readonly ModelWithMemberId[] {
  const known = [
    ...chosen,
    ...present.filter(member => !chosen.some(({ model }) => model.id === member.model.id)),
  ]
  const others = models.filter(({ id, disabled }) => !disabled && !known.some(({ model }) => model.id === id))
  return [...known, ...others.map(model => ({ model, memberId: undefined }))]
}
